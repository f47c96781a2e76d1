#pragma once

#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// Covers the screen while the server handles an action of the player or while a screen loads data.
class WaitingViewManager : public Context {
    VANTREL_OBJECT(WaitingViewManager)
    WaitingViewManager();

    /// True while the screen is covered.
    BoolProperty Active;

    /// Screens call this with `Blocked` before they load data and with `Unblocked` afterwards.
    void SetWaitingView(UserEditState state);
    /// Covers the screen until the session has ended. Calls of `SetWaitingView` then have no effect.
    void CoverToTheEnd();
    /// Call this when the player taps something that is collected in the base, such as resources or a treasure. Runs
    /// the action. If the server is still handling another action of the player, the new action runs afterwards.
    void DoClickerAction(const Action<>& action);
    void Reset() noexcept;

private:
    void Update();

    UserEditState _queueState = UserEditState::Unblocked;
    UserEditState _customState = UserEditState::Unblocked;
    bool _isEnding = false;
    List<Action<>> _waitingActions = List<Action<>>::New();
    EventSubscriber _subscriber;
};

}
