#include "model/commands/UserEditCmdQueue.h"

#include "base/Exception.h"
#include "core/GlobalEvents.h"
#include "core/LogManager.h"
#include "core/ModelManager.h"
#include "core/StaticEvent.h"
#include "model/commands/RequestResponseManager.h"
#include "model/player/Normalizer.h"

namespace vantrel {

static constinit Logger Log("UserEditCmdQueue");

VANTREL_MANAGER(UserEditCmdQueue, UserEditCmdQueue, .OnStop = &UserEditCmdQueue::Clear)

void UserEditCmdQueue::ExecuteCommand(const Ref<IUserEditCmdQueueable>& cmd) {
    _pending.Add(cmd);
    if (_executingCmd || Normalizer::IsNormalizing()) return OnStateChanged();
    Start(TakeNext());
}

bool UserEditCmdQueue::IsUnderWay(const IUserEditCmdQueueable& cmd) const {
    return (_executingCmd && _executingCmd->IsSame(cmd)) ||
           _pending.Any([&](const auto& each) { return each->IsSame(cmd); });
}

void UserEditCmdQueue::ExecutePendingCommand(const IUserEditCmdQueueable& finished) {
    if (_executingCmd.Get() == &finished) Start(TakeNext());
}

void UserEditCmdQueue::UndoCommands(const IUserEditCmdQueueable& failed) {
    if (_executingCmd.Get() != &failed) return;
    const Ref held = _executingCmd;
    try {
        held->UndoImpl();
    } catch (...) {
        Log.Error("UndoCommands", ExceptionRef::Current());
        AppModel::ServerRequestResponse().SetFullRefresh();
    }
    const auto told = _pending;
    _pending = told.Where([](const auto& cmd) { return !cmd->IsCancellable(); }).ToList();
    const auto next = TakeNext();
    for (const auto& cmd : told) {
        cmd->CancelImpl();
        if (cmd->IsCancellable()) cmd->DropImpl();
    }
    Start(next);
}

void UserEditCmdQueue::OnNormalized() {
    if (!_executingCmd && _pending.Count() > 0) Start(TakeNext());
}

void UserEditCmdQueue::Clear() {
    const auto executing = std::exchange(_executingCmd, nullptr);
    const auto pending = std::exchange(_pending, List<Ref<IUserEditCmdQueueable>>::New());
    if (executing) executing->DropImpl();
    for (const auto& cmd : pending) cmd->DropImpl();
    OnStateChanged();  // after all actions have notified their callers
}

Ref<IUserEditCmdQueueable> UserEditCmdQueue::TakeNext() {
    _executingCmd = nullptr;
    if (_pending.Count() > 0) {
        _executingCmd = _pending[0];
        _pending.RemoveAt(0);
    }
    const auto next = _executingCmd;
    AppModel::SetAutoRefreshAllowed(!next);
    OnStateChanged();
    return next;
}

void UserEditCmdQueue::Start(const Ref<IUserEditCmdQueueable>& cmd) {
    if (!cmd || _executingCmd != cmd) return;
    try {
        cmd->ExecuteImpl();
    } catch (...) {
        // The action has failed to start, so it may not call the queue itself.
        Log.Error("ExecuteCommand", ExceptionRef::Current());
        UndoCommands(*cmd);
        cmd->DropImpl();
    }
}

void UserEditCmdQueue::OnStateChanged() const {
    const int32_t count = _pending.Count() + (_executingCmd ? 1 : 0);
    const int32_t hidden = _pending.Count([](const auto& cmd) { return cmd->IsHidden(); }) +
                           (_executingCmd && _executingCmd->IsHidden() ? 1 : 0);
    auto state = UserEditState::Blocked;
    if (count == 0)
        state = UserEditState::Unblocked;
    else if (count == hidden || (count == 1 && !(_executingCmd && _executingCmd->IsUiBlocker())))
        state = UserEditState::ClickersBlocked;
    StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state});
}

}
