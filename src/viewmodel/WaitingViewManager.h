#pragma once

#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// Covers the screen while a player's action waits for the server or a screen waits for data.
class WaitingViewManager : public SimpleContext {
    VANTREL_OBJECT(WaitingViewManager)
    WaitingViewManager();

    /// The cover is shown.
    BoolProperty Active;

    /// For a screen that waits: `Blocked`, and `Unblocked` when it is done.
    void SetWaitingView(UserEditState state);
    /// Until the session has ended, whatever screens say.
    void CoverToTheEnd();
    /// Tapping something while an action is on its way: runs it as soon as that is through.
    void DoClickerAction(const Action<>& action);
    void Reset() noexcept;

private:
    void Update();

    UserEditState _queueState = UserEditState::Unblocked;
    UserEditState _customState = UserEditState::Unblocked;
    bool _isEnding = false;
    List<Action<>> _clickerActions = List<Action<>>::New();
    EventSubscriber _subscriber;
};

}
