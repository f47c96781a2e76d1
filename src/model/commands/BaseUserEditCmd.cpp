#include "model/commands/BaseUserEditCmd.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/IUserThread.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "model/army/TroopsWrapper.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/UserEditCmdQueue.h"
#include "model/commands/UserResponse.h"
#include "model/commands/WaitForUser.h"
#include "model/market/VipWrapper.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/UndoStep.h"
#include "net/ClientLogicException.h"
#include "net/ConnectionError.h"
#include "net/FaultDto.h"
#include "system/WebException.h"

namespace vantrel {

static constinit Logger Log("UserEditCmd");

void BaseUserEditCmd::BlockUi() {
    if (_isHidden) throw InvalidOperationException("Hidden command cannot block ui");
    _isUiBlocker = true;
}
void BaseUserEditCmd::Hide() {
    if (_isUiBlocker) throw InvalidOperationException("Command that will block ui cannot be hidden");
    _isHidden = true;
}

/// Starts the command, or adds it to the queue if another command is running. If an equal command is running or
/// waiting, the player has probably tapped twice. Then the command is marked as repeated, so that the player sees no
/// error if it isn't possible any more.
void BaseUserEditCmd::Execute() {
    if (_isExecuted.exchange(true)) throw InvalidOperationException("Cannot execute because execution is in progress");
    const Ref keepAlive(this);
    try {
        const auto user = AppModel::EditUser();  // the queue may only be used under the edit guard
        auto& queue = AppModel::UserEditCmdQueue();
        _isRepeated = queue.IsUnderWay(*this);
        queue.ExecuteCommand(this);
    } catch (...) {
        DropImpl();  // tells the callers that the command has ended
        throw;
    }
}

bool BaseUserEditCmd::IsSame(const IUserEditCmdQueueable& other) const {
    const auto* action = dynamic_cast<const BaseUserEditCmd*>(&other);
    return action && Tag() == action->Tag() && Subject() == action->Subject();
}

void BaseUserEditCmd::ExecuteImpl() {
    _isItsTurn = true;
    BaseUserCmd::Execute();
}

/// Checks whether the rules of the game allow the command, and throws if they don't. Then changes the player's state at
/// once, before the server has answered. Always returns false, which means that the request must still be sent.
bool BaseUserEditCmd::OnStarting() {
    // If the answer to an action was lost, the server may have carried out the action, and the player may repeat it by
    // mistake. So refuse new commands until a refresh has shown the result. Commands that can't be cancelled are still
    // sent, because they don't depend on earlier actions.
    if (const auto thread = IUserThread::Current(); _isCancellable && thread && thread->IsResultUnknown())
        throw WebException("The result of the last action is still unknown", WebExceptionStatus::ConnectFailure);
    auto user = AppModel::EditUser();
    Normalize(user);  // first finish the work whose time is over, because the command may depend on it
    try {
        RunValidate(user);
    } catch (const ClientLogicException&) {
        // If the player has tapped twice, the first command may have made the second one impossible. Then OnError()
        // shows no error.
        _isRefusedRepetition = _isRepeated;
        throw;
    }
    RememberUserRefreshes();
    _isPreEditing = true;
    RunPreEdit(user);
    _isPreEditing = false;
    // The server's answer can still change the player's state. So don't finish constructions, marches and other work
    // until the answer arrives. In the `Light` mode, the client only estimates the resources, which the screens show.
    // SetMode() first saves the exact resources and the time. After the answer, the client returns to them and
    // processes the events since then.
    Normalizer::SetMode(user, NormalizationMode::Light, /*restore=*/true);
    Normalizer::Normalize(user);
    return false;
}

/// Called when the server has accepted the command. PreEdit() has already changed the player's state. Edit() now adds
/// what only the server knows, for example the id of a new trading offer. Then Finish() shows the result, and the next
/// command starts. `isFullUserRefresh` is true if the server has sent the complete state. Then Edit() isn't called.
void BaseUserEditCmd::Reconcile(bool isFullUserRefresh) {
    auto user = WaitForUser();
    if (!IsCurrentSession()) return;
    // If another response has replaced the player's state while this command was running, the new state may lack the
    // command's changes. So ask for the complete state again.
    const bool isStateReplaced = IsStateReplaced();
    if (isStateReplaced) AppModel::ServerRequestResponse().SetFullRefresh();
    // OnStarting() has saved the exact resources, because the `Light` mode only estimates them. The `Full` mode ends
    // the estimation and restores the exact resources. If the server has replaced the player's state meanwhile, restore
    // nothing, because the new state already contains exact resources.
    Normalizer::SetMode(user, NormalizationMode::Full, !isStateReplaced);
    RunEdit(user, isFullUserRefresh || isStateReplaced);
    Normalize(user);
    EndTurn(user);
}

void BaseUserEditCmd::OnError(const Ref<FaultDto>& faultDto) {
    auto user = WaitForUser();
    if (!IsCurrentSession()) return;
    // If the connection was lost, the server may have carried out the command. EndTurn() can start the next command, so
    // call SetResultUnknown() first. `_userRefreshesBefore` is null if the command was never sent.
    const bool isResultUnknown = _userRefreshesBefore && IsConnectionError(faultDto->Exception);
    if (const auto thread = IUserThread::Current(); isResultUnknown && thread) thread->SetResultUnknown();
    EndTurn(user);
    if (_isRefusedRepetition) return Log.InfoFormat("{0}: a tap too many", Tag());
    HandleError(faultDto);
}

void BaseUserEditCmd::HandleError(const Ref<FaultDto>& faultDto) { BaseUserCmd::OnError(faultDto); }

/// Called at the end of each command, whether it has succeeded or not. Ensures that the next command can start.
void BaseUserEditCmd::OnOver() {
    // Usually, Reconcile() or OnError() has already called EndTurn(). If an exception has prevented this, call it now.
    // Otherwise the queue would wait for this command forever.
    if (_isItsTurn && IsCurrentSession()) {
        try {
            auto user = WaitForUser();
            EndTurn(user);
        } catch (...) {
            Log.Error("OnOver", ExceptionRef::Current());
        }
    }
    BaseUserCmd::OnOver();
}

/// Tells the queue that this command has ended, so that the next one can start. If the server hasn't accepted the
/// command, the queue undoes it first. Does nothing if this was already called.
void BaseUserEditCmd::EndTurn(UserEditGuard& user) {
    if (!_isItsTurn) return;
    _isItsTurn = false;
    auto& queue = AppModel::UserEditCmdQueue();
    // The player has tapped twice, and the second command has failed before it changed anything. So there is nothing to
    // undo, and the next command can start.
    if (_isRefusedRepetition) return queue.ExecutePendingCommand(*this);
    if (Response() && Response()->IsAccepted) {
        // Usually, Reconcile() has already switched back to the `Full` mode. Do it here too, because Reconcile() may
        // have failed. In the `Light` mode, no construction or march would end.
        Normalizer::SetMode(user, NormalizationMode::Full, !IsStateReplaced());
        queue.ExecutePendingCommand(*this);
    } else {
        queue.UndoCommands(*this);
        Normalize(user);  // the undo steps have restored an old state, and the reminders need the current one
    }
    // If the player has minimised the game before the server answered, `UserThread` doesn't update the reminders. So
    // update them here.
    Guarded(Log, "Failed to update the reminders", [&] { Service<ILocalNotificationManager>()->Update(user); });
}

void BaseUserEditCmd::AddUndo(UndoStep step) {
    RememberUserRefreshes();
    if (!_undo) _undo = List<UndoStep>::New();
    _undo.Add(std::move(step));
}

void BaseUserEditCmd::RememberUserRefreshes() {
    if (!_userRefreshesBefore) _userRefreshesBefore = AppModel::ServerRequestResponse().UserRefreshes();
}

bool BaseUserEditCmd::IsStateReplaced() const {
    const int64_t refreshes = AppModel::ServerRequestResponse().UserRefreshes();
    if (!_userRefreshesBefore || *_userRefreshesBefore == refreshes) return false;
    const auto response = Response();
    return !response || !response->Dto || response->Dto->UserRefresh != refreshes;
}

/// Undoes the changes of a failed command. This isn't always possible, for example if another response has replaced the
/// state meanwhile. Then the next request asks the server for the complete state.
void BaseUserEditCmd::UndoImpl() {
    auto user = AppModel::EditUser();
    const bool isStateReplaced = IsStateReplaced();
    // OnStarting() has saved the exact resources, because the `Light` mode only estimates them. Restore them now. If
    // the server has replaced the player's state meanwhile, restore nothing, because the new state already contains
    // exact resources.
    const bool restoreResources = !isStateReplaced;
    Normalizer::SetMode(user, NormalizationMode::Full, restoreResources);
    const bool hasChangedState = _userRefreshesBefore.has_value();  // it is set before the first change
    if (!hasChangedState) return;
    auto& manager = AppModel::ServerRequestResponse();
    // For each change, PreEdit() passes an undo step to AddUndo(). If PreEdit() has thrown, the step for the last
    // change may be missing. Then only the complete state from the server is correct.
    const bool hasFailedInPreEdit = _isPreEditing;
    if (isStateReplaced || hasFailedInPreEdit) manager.SetFullRefresh();
    if (isStateReplaced) return;  // the new state doesn't contain the command's changes, so there is nothing to undo
    if (_undo) UndoAll(std::exchange(_undo, nullptr), user);
    const bool isStateUnknown = RunUndo(user);  // some commands can't restore everything
    if (isStateUnknown) manager.SetFullRefresh();
    // The functions that take back troops, experience and VIP points raise no events. So let the screens show the
    // restored values now.
    user.Troops().OnTroopsChanged.Enqueue();
    user.Experience().OnChanged.Enqueue();
    user.Vip().VipActiveStateChanged.Enqueue();
}

}
