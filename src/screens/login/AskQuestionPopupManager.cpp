#include "screens/login/AskQuestionPopupManager.h"

#include "core/Locator.h"
#include "screens/forms/AccountStates.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

/// Opens a popup with a question for the player, for example which game account to use. If `IsAfterLogin` is true,
/// first waits until the sign-in has finished, because its end would close the popup.
static void OnAskQuestion(const GlobalEventAskQuestion& question) {
    if (question.IsAfterLogin && Service<ILoginManager>()->IsRunning())
        return AppViewModel::CallOnNextFrame([question] { OnAskQuestion(question); }, "AskQuestion");
    const auto& params = question.Params;
    if (params->TextData) {
        const auto state = New<AuthQuestionState>();
        state->QuestionParams = params;
        state->OnOptionSelected = question.ResultCallback;
        AppViewModel::Popups()->Open(state);
    }
    if (params->SelectAccountData) {
        const auto state = New<AccountSelectionState>();
        state->ClusterId = params->SelectAccountData->ClusterId;
        state->QuestionParams = params;
        state->OnOptionSelected = [answer = question.ResultCallback](const Ref<QuestionOption>& option, bool) {
            answer(option);
        };
        state->OnErrorCallback = question.ErrorCallback;
        AppViewModel::Popups()->Open(state);
    }
    // Without a text and without accounts, no popup has opened. Report an error, because the sign-in waits for an
    // answer.
    if (!params->TextData && !params->SelectAccountData) question.ErrorCallback.SafeInvoke();
}

void AskQuestionPopupManager::Subscribe() {
    // Wait until the user interface exists, because the questions open popups.
    _subscriber.Subscribe<GlobalEventAppViewModelInit>("AskQuestionPopupManager", [this](const auto&) {
        _subscriber.Subscribe<GlobalEventAskQuestion>("AskQuestionPopupManager.OnAskQuestion", &OnAskQuestion);
    });
}

}
