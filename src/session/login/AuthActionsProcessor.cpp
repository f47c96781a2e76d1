#include "session/login/AuthActionsProcessor.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/StaticEvent.h"
#include "net/FaultDto.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/settings/GameCluster.h"
#include "session/login/AuthCommands.h"
#include "session/login/SignInCommands.h"

namespace vantrel {

static constinit Logger Log("AuthManager");

void AuthActionsProcessor::RestoreState() { AppModel::Auth().RestoreState(); }
void AuthActionsProcessor::SaveState() { AppModel::Auth().SaveState(); }

/// Stores the device's accounts now instead of at the end of the chain of actions. Then continues the chain. Runs on
/// the main thread.
static void StoreAccounts(const Ref<AuthActionsChain>& chain) {
    MainThread::DispatchOrEnqueue("AuthsManager.ProcessSaveState", [chain] {
        Log.Info("SaveState");
        try {
            AppModel::Auth().Store();
        } catch (const std::exception&) {
            // An account whose keys aren't stored would be lost at the next start. So end the chain with an error.
            return chain->Fail(New<FaultDto>(ExceptionRef::Current()));
        }
        chain->Next();
    });
}

/// Carries out an action that the authentication service has requested, and then continues the chain of actions. Some
/// actions need an answer of the player or of a server, so they continue the chain later.
void AuthActionsProcessor::Process(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) {
    const bool isChangeOfAccounts = AppModel::Auth().Apply(*action);
    if (isChangeOfAccounts) return chain->Next();
    if (action->AskQuestionParams) return AskQuestion(action, chain);
    if (action->SendToServerParams) return SendToServer(action, chain);
    if (action->Type == DeviceAuthActionType::SaveState) return StoreAccounts(chain);
    if (action->CallGameServerMethodParams) return CallGameServer(*action, chain);
    // The service may send actions that this version of the client doesn't know yet. If their type is 1000 or higher,
    // skip them. Otherwise, end the chain and undo its changes.
    constexpr int32_t FirstOptionalType = 1000;
    if (static_cast<int32_t>(action->Type) >= FirstOptionalType) return chain->Next();
    Log.ErrorFormat("Unknown action: {0}. Processing skipped.", action->Type);
    chain->Break(/*restore=*/true);
}

/// Asks the player a question of the authentication service. The selected option can bring further actions, which run
/// next. If the question can't be shown, the chain ends and its changes are undone.
void AuthActionsProcessor::AskQuestion(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) {
    Log.Info("Ask question");
    StaticEvent::DispatchEnqueue(GlobalEventAskQuestion{
        .Params = action->AskQuestionParams,
        .ResultCallback = [action, chain](const Ref<QuestionOption>& answer) {
            Ref<DeviceAuthActionResult> result;
            if (answer) {  // null if the player has selected nothing
                chain->Extend(answer->Actions);
                if (answer->SendResult) {
                    result = New<DeviceAuthActionResult>();
                    result->AskQuestionParams = New<AskQuestionResultParams>();
                    result->AskQuestionParams->Id = action->AskQuestionParams->Id;
                    result->AskQuestionParams->SelectedOptionId = answer->OptionId;
                    result->AskQuestionParams->TransparentData = answer->TransparentData;
                }
            }
            chain->Next(result);
        },
        .ErrorCallback = [chain] { chain->Break(/*restore=*/true); }});
}

/// Sends the action back to the authentication service, so that the service can decide how the chain goes on. The
/// response says whether the chain continues, stops, or stops and undoes its changes.
void AuthActionsProcessor::SendToServer(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) {
    New<ProcessActionCmd>(action, chain)
        ->SwitchNotifierToSyncMode()
        ->IfOk([chain](const Ref<ProcessActionCmd>& cmd) {
            const auto next = cmd->ResultDto ? cmd->ResultDto->SequenceAction : SequenceAction::Proceed;
            if (next == SequenceAction::Proceed)
                chain->Next();
            else
                chain->Break(next == SequenceAction::Rollback);
        })
        ->IfError([chain](const Ref<ProcessActionCmd>& cmd) {
            // The request has failed. The service must still get the results of earlier actions, such as an answer of
            // the player. Break() leads to this, but Fail() ends the whole command. So use Fail() only without results.
            if (chain->HasResults()) return chain->Break(/*restore=*/true);
            chain->Fail(cmd->FaultDto);
        })
        ->Execute();
}

/// Calls the method of the game server that the authentication service has named in the action. The chain continues
/// even if this fails.
void AuthActionsProcessor::CallGameServer(const DeviceAuthAction& action, const Ref<AuthActionsChain>& chain) {
    const auto cluster = AppModel::Auth().GetCurrentCluster();
    const bool isServerKnown = cluster && !cluster->SegmentAddresses.IsNullOrEmpty();
    if (!isServerKnown) {
        Log.Error("CallGameServer skipped. Game server address not set yet.");
        return chain->Next();
    }
    New<CallGameServerCmd>(action.CallGameServerMethodParams->Method, action.CallGameServerMethodParams->Data)
        ->DisableErrorPopup()
        ->IgnoreSession()  // the service also uses this at the logout, when the session has already ended
        ->SetAddress(cluster->SegmentAddresses.First())
        ->IfOver([chain] { chain->Next(); })
        ->Execute();
}

}
