#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A popup that asks the player to rate the game with one to five stars. After a good rating, offers to open the store.
/// After a bad one, offers to write to the support.
class AppRatePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(AppRatePopupContext)
public:
    Child<StarsHolderContext> StarsContext;

    void OnRate();
    /// Like OnRate(), but doesn't offer to write to the support after a bad rating.
    void OnRateWithoutReview();
    void OnClose() { ClosePopup(); }
    /// Closing the popup without a rating counts as a refusal. After three refusals, the game stops asking.
    void OnClosed() override;

protected:
    void SetUp() override { StarsContext->Init(5, /*allowChanges=*/true); }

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
    void SetUp() override { StarsContext->Init(5, /*allowChanges=*/true); }

private:
    bool _isRated = false;
};

}
