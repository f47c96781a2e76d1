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

/// Does nothing if `failed` isn't the current command.
void UserEditCmdQueue::UndoCommands(const IUserEditCmdQueueable& failed) {
    if (_executingCmd.Get() != &failed) return;
    const Ref failedCmd = _executingCmd;
    try {
        failedCmd->UndoImpl();
    } catch (...) {
        Log.Error("UndoCommands", ExceptionRef::Current());
        AppModel::ServerRequestResponse().SetFullRefresh();
    }
    const auto waitingCmds = _pending;
    _pending = waitingCmds.Where([](const auto& cmd) { return !cmd->IsCancellable(); }).ToList();
    const auto nextCmd = TakeNext();
    for (const auto& cmd : waitingCmds) {
        // CancelImpl() tells the callers of each waiting command that an earlier command has failed. DropImpl() tells
        // them that the command has ended, so call it only for commands that are removed from the queue.
        cmd->CancelImpl();
        const bool isRemoved = cmd->IsCancellable();
        if (isRemoved) cmd->DropImpl();
    }
    Start(nextCmd);
}

void UserEditCmdQueue::OnNormalized() {
    if (!_executingCmd && _pending.Count() > 0) Start(TakeNext());
}

void UserEditCmdQueue::Clear() {
    const auto executing = std::exchange(_executingCmd, nullptr);
    const auto pending = std::exchange(_pending, List<Ref<IUserEditCmdQueueable>>::New());
    if (executing) executing->DropImpl();
    for (const auto& cmd : pending) cmd->DropImpl();
    OnStateChanged();  // after all commands have notified their callers
}

/// Makes the first waiting command the current one and returns it. The caller must start it. Returns null if no command
/// is waiting. Automatic refreshes of the player's state are only allowed while there is no current command, because a
/// refresh could overwrite the command's changes.
Ref<IUserEditCmdQueueable> UserEditCmdQueue::TakeNext() {
    _executingCmd = nullptr;
    if (_pending.Count() > 0) {
        _executingCmd = _pending[0];
        _pending.RemoveAt(0);
    }
    const auto nextCmd = _executingCmd;
    AppModel::SetAutoRefreshAllowed(!nextCmd);
    OnStateChanged();
    return nextCmd;
}

/// Starts the command that TakeNext() has returned. Does nothing if this command isn't the current one any more,
/// because a callback has changed the queue since then. If the start fails, undoes the command's changes and continues
/// with the next command.
void UserEditCmdQueue::Start(const Ref<IUserEditCmdQueueable>& cmd) {
    if (!cmd || _executingCmd != cmd) return;
    try {
        cmd->ExecuteImpl();
    } catch (...) {
        // The command couldn't start, so it can't tell the queue that it has ended. UndoCommands() ends it.
        Log.Error("ExecuteCommand", ExceptionRef::Current());
        UndoCommands(*cmd);
        cmd->DropImpl();
    }
}

/// Tells the screens what to block while commands are running. `Blocked` covers the whole screen. `ClickersBlocked`
/// only delays quick taps, such as collecting resources, until the queue is empty.
///
/// The screen isn't covered if all commands in the queue are hidden, or if there is only one and it was started without
/// BlockUi(). Otherwise the screen is covered.
void UserEditCmdQueue::OnStateChanged() const {
    const int32_t count = _pending.Count() + (_executingCmd ? 1 : 0);
    const int32_t hiddenCount = _pending.Count([](const auto& cmd) { return cmd->IsHidden(); }) +
                                (_executingCmd && _executingCmd->IsHidden() ? 1 : 0);
    const bool isUiBlocker = _executingCmd && _executingCmd->IsUiBlocker();
    const bool areAllHidden = count == hiddenCount;
    auto state = UserEditState::Blocked;
    if (count == 0)
        state = UserEditState::Unblocked;
    else if (areAllHidden || (count == 1 && !isUiBlocker))
        state = UserEditState::ClickersBlocked;
    StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state});
}

}
