#pragma once

#include "screens/controls/TimeControls.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Lets the player activate an item that hides troops automatically for a limited time. Returning and newly trained
/// troops then go into the bunker.
class AutoHideContext : public RefreshableContext {
    VANTREL_OBJECT(AutoHideContext)
    BoolProperty ShowAutohide, AutoHideIsActive;
    Child<CountdownTimerContext> AutohideTimer;

    void OnAutoHide();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
