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

void AuthActionsProcessor::Process(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) {
    if (AppModel::Auth().Apply(*action)) return chain->Next();
    if (action->AskQuestionParams) return AskQuestion(action, chain);
    if (action->SendToServerParams) return SendToServer(action, chain);
    if (action->Type == DeviceAuthActionType::SaveState) {
        MainThread::DispatchOrEnqueue("AuthsManager.ProcessSaveState", [chain] {
            Log.Info("SaveState");
            try {
                AppModel::Auth().Store();
            } catch (const std::exception&) {
                // Without its keys, the account would be lost at the next start. So end the chain with an error.
                return chain->Fail(New<FaultDto>(ExceptionRef::Current()));
            }
            chain->Next();
        });
        return;
    }
    if (action->CallGameServerMethodParams) return CallGameServer(*action, chain);
    if (static_cast<int32_t>(action->Type) >= 1000) return chain->Next();
    Log.ErrorFormat("Unknown action: {0}. Processing skipped.", action->Type);
    chain->Break(true);
}

void AuthActionsProcessor::AskQuestion(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) {
    Log.Info("Ask question");
    StaticEvent::DispatchEnqueue(GlobalEventAskQuestion{
        action->AskQuestionParams,
        [action, chain](const Ref<QuestionOption>& answer) {
            Ref<DeviceAuthActionResult> result;
            if (answer) {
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
        [chain] { chain->Break(true); }});
}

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
            // If the player has already answered questions, don't report an error, so that their answers are still sent
            // to the service.
            if (chain->HasResults()) return chain->Break(true);
            chain->Fail(cmd->FaultDto);
        })
        ->Execute();
}

void AuthActionsProcessor::CallGameServer(const DeviceAuthAction& action, const Ref<AuthActionsChain>& chain) {
    const auto cluster = AppModel::Auth().GetCurrentCluster();
    if (!cluster || !cluster->SegmentAddresses || cluster->SegmentAddresses.Count() == 0) {
        Log.Error("CallGameServer skipped. Game server address not set yet.");
        return chain->Next();
    }
    New<CallGameServerCmd>(action.CallGameServerMethodParams->Method, action.CallGameServerMethodParams->Data)
        ->DisableErrorPopup()
        ->IgnoreSession()  // at the logout, the session has already ended
        ->SetAddress(cluster->SegmentAddresses.First())
        ->IfOver([chain] { chain->Next(); })
        ->Execute();
}

}
