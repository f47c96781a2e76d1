#pragma once

#include "screens/controls/TimeControls.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Troops that come home or are trained hide by themselves for a while, by an item.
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
