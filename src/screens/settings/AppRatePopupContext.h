#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Asks the player to rate the game. Then leads to the store or to the support.
class AppRatePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(AppRatePopupContext)
public:
    Child<StarsHolderContext> StarsContext;

    void OnRate();
    /// Rates the game. After a bad rating, doesn't ask for the reasons.
    void OnRateWithoutReview();
    void OnClose() { ClosePopup(); }
    /// If the player closes the popup without a rating, the question isn't repeated soon.
    void OnClosed() override;

protected:
    void SetUp() override { StarsContext->Init(5, true); }

private:
    void Rate(bool asksWhatIsWrong);

    bool _isRated = false;
};

/// Asks the player to rate the support for VIP players.
class VipRatePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(VipRatePopupContext)
public:
    Child<StarsHolderContext> StarsContext;
    StringProperty Comment{""};

    void OnRate();
    void OnClose() { ClosePopup(); }
    void OnClosed() override;

protected:
    void SetUp() override { StarsContext->Init(5, true); }

private:
    bool _isRated = false;
};

}
