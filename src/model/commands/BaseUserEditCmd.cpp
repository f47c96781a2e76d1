#include "model/commands/BaseUserEditCmd.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/UserEditCmdQueue.h"
#include "model/commands/UserResponse.h"
#include "model/commands/WaitForUser.h"
#include "model/player/Normalizer.h"
#include "model/player/UndoStep.h"
#include "net/ClientLogicException.h"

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

/// Starts the action, or adds it to the queue, because the player's actions run one after another. If an equal action
/// is still running, the player has tapped twice.
void BaseUserEditCmd::Execute() {
    if (_isExecuted.exchange(true)) throw InvalidOperationException("Cannot execute because execution is in progress");
    const Ref held(this);
    try {
        const auto user = AppModel::EditUserOrUseCurrent();
        auto& queue = AppModel::UserEditCmdQueue();
        _isRepeated = queue.IsUnderWay(*this);
        queue.ExecuteCommand(this);
    } catch (...) {
        DropImpl();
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

/// Checks if the action is possible and shows its result at once. Always returns false, which means that the request
/// must be sent afterwards.
bool BaseUserEditCmd::OnStarting() {
    auto user = AppModel::EditUserOrUseCurrent();
    // The state may still be that of the previous second, but the action begins now.
    Normalize(user);
    try {
        RunValidate(user);
    } catch (const ClientLogicException&) {
        // If the player has tapped twice, the first action may have made the second one impossible. So if an equal
        // action was still running when this one was started, OnError() shows no error.
        _isTooMany = _isRepeated;
        throw;
    }
    NoteChange();
    _isPreEditing = true;
    RunPreEdit(user);
    _isPreEditing = false;
    // Until the server has answered, the resources are only estimated.
    Normalizer::SetMode(user, NormalizationMode::Light, true);
    Normalizer::Normalize(user);
    return false;
}

/// Corrects the result that the player already sees, after the server has accepted the action. Then starts the next
/// action.
void BaseUserEditCmd::Reconcile(bool isFullUserRefresh) {
    auto user = WaitForUser();
    if (!IsCurrentSession()) return;
    const bool isStateReplaced = IsStateReplaced();
    if (isStateReplaced) AppModel::ServerRequestResponse().SetFullRefresh();
    // If the response contained the complete state, it has already replaced the estimated resources.
    Normalizer::SetMode(user, NormalizationMode::Full, !isStateReplaced);
    RunEdit(user, isFullUserRefresh || isStateReplaced);
    Normalize(user);
    EndTurn(user);
}

void BaseUserEditCmd::OnError(const Ref<FaultDto>& faultDto) {
    auto user = WaitForUser();
    if (!IsCurrentSession()) return;
    EndTurn(user);
    if (_isTooMany) return Log.InfoFormat("{0}: a tap too many", Tag());
    HandleError(faultDto);
}

void BaseUserEditCmd::HandleError(const Ref<FaultDto>& faultDto) { BaseUserCmd::OnError(faultDto); }

void BaseUserEditCmd::OnOver() {
    // If an error has occurred before, this makes sure that the next action in the queue can start.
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

/// Tells the queue that this action has ended, so that the next one can start. If the action has failed, the queue
/// undoes it first.
void BaseUserEditCmd::EndTurn(UserEditGuard& user) {
    if (!_isItsTurn) return;
    _isItsTurn = false;
    auto& queue = AppModel::UserEditCmdQueue();
    if (_isTooMany) return queue.ExecutePendingCommand(*this);  // no other action depends on this one
    if (!Response() || !Response()->IsAccepted) return queue.UndoCommands(*this);
    // Does nothing if the mode is already `Full`.
    Normalizer::SetMode(user, NormalizationMode::Full, !IsStateReplaced());
    queue.ExecutePendingCommand(*this);
}

void BaseUserEditCmd::OnUndo(UndoStep step) {
    NoteChange();
    if (!_undo) _undo = List<UndoStep>::New();
    _undo.Add(std::move(step));
}

void BaseUserEditCmd::NoteChange() {
    if (!_userRefreshesBefore) _userRefreshesBefore = AppModel::ServerRequestResponse().UserRefreshes();
}

bool BaseUserEditCmd::IsStateReplaced() const {
    const int64_t refreshes = AppModel::ServerRequestResponse().UserRefreshes();
    if (!_userRefreshesBefore || *_userRefreshesBefore == refreshes) return false;
    const auto response = Response();
    return !response || !response->Dto || response->Dto->UserRefresh != refreshes;
}

/// Takes back the changes of a failed action. If this isn't possible, the complete state is requested from the server.
void BaseUserEditCmd::UndoImpl() {
    auto user = AppModel::EditUserOrUseCurrent();
    const bool isStateReplaced = IsStateReplaced();
    Normalizer::SetMode(user, NormalizationMode::Full, !isStateReplaced);
    if (!_userRefreshesBefore) return;
    auto& manager = AppModel::ServerRequestResponse();
    if (isStateReplaced || _isPreEditing) manager.SetFullRefresh();  // it is unknown which changes the state contains
    if (isStateReplaced) return;
    if (_undo) UndoAll(std::exchange(_undo, nullptr), user);
    if (RunUndo(user)) manager.SetFullRefresh();
}

}
