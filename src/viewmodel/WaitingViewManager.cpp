#include "viewmodel/WaitingViewManager.h"

#include "base/Register.h"
#include "core/Guarded.h"

namespace vantrel {

static constinit Logger Log("WaitingViewManager");

VANTREL_TYPE(WaitingViewManager, Context, FIELD(Active))

WaitingViewManager::WaitingViewManager() {
    _subscriber.Subscribe<GlobalEventUserEditStateChanged>(
        "User edit mode change", [this](const GlobalEventUserEditStateChanged& event) {
            _queueState = event.State;
            Update();
        });
}

void WaitingViewManager::SetWaitingView(UserEditState state) {
    _customState = state;
    Update();
}

void WaitingViewManager::CoverToTheEnd() {
    _isEnding = true;
    Update();
}

void WaitingViewManager::DoClickerAction(const Action<>& action) {
    if (!action) throw ArgumentNullException("action");
    if (_queueState == UserEditState::Unblocked)
        action();
    else
        _waitingActions.Add(action);
}

void WaitingViewManager::Reset() noexcept {
    _queueState = UserEditState::Unblocked;
    _customState = UserEditState::Unblocked;
    _isEnding = false;
    _waitingActions.Clear();
    Active.Set(false);
}

/// Covers or uncovers the screen. When nothing covers it any more, runs the actions that had to wait.
void WaitingViewManager::Update() {
    // Cover the screen while the server handles an action (`_queueState`), while a screen loads data (`_customState`),
    // or until the session has ended.
    const auto state = _isEnding ? UserEditState::Blocked : std::max(_queueState, _customState);
    Active.Set(state == UserEditState::Blocked);
    if (state != UserEditState::Unblocked) return;
    for (const auto& action : std::exchange(_waitingActions, List<Action<>>::New()))
        Guarded(Log, "A tap that had to wait has failed", action);
}

}
