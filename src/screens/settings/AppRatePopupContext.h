#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Asks the player how he likes the game, and leads him on to the store or to the support.
class AppRatePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(AppRatePopupContext)
public:
    Child<StarsHolderContext> StarsContext;

    void OnRate();
    /// Nobody asks what was wrong.
    void OnRateWithoutReview();
    void OnClose() { ClosePopup(); }
    /// By whatever way: who hasn't rated isn't asked again soon.
    void OnClosed() override;

protected:
    void SetUp() override { StarsContext->Init(5, true); }

private:
    void Rate(bool asksWhatIsWrong);

    bool _isRated = false;
};

/// Asks the player how he likes the support that VIP players have.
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
