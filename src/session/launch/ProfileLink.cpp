#include "session/launch/ProfileLink.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/LogManager.h"
#include "core/StaticEvent.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/LoginParams.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "session/launch/DeepLinkData.h"
#include "session/login/AuthCommands.h"

namespace vantrel {

namespace {

constinit Logger Log("ProfileLink");

Ref<QuestionOption> MakeOption(int32_t id, const char* textKey) {
    auto option = New<QuestionOption>();
    option->OptionId = id;
    option->TextData = New<QuestionOptionText>();
    option->TextData->Text = New<LocalizedText>(Localized(textKey));
    return option;
}

/// Asks the player a question. Calls `onYes` if the player agrees, and does nothing otherwise.
void Ask(const String& question, Action<> onYes) {
    const auto yes = MakeOption(1, "model-launch-yes");
    const auto no = MakeOption(2, "model-launch-no");
    auto params = New<AskQuestionParams>();
    params->TextData = New<AskQuestionText>();
    params->TextData->Text = New<LocalizedText>(question);
    params->Options = {yes, no};
    StaticEvent::DispatchEnqueue(GlobalEventAskQuestion{
        .Params = params,
        .ResultCallback =
            [yes, onYes](const Ref<QuestionOption>& answer) {
                if (answer == yes) onYes();
            },
        .ErrorCallback = [] { Log.Warn("The player could not be asked, so the link does nothing"); },
        .IsAfterLogin = true});  // waits for the end of a running login, which would close the question
}

}

void ProcessProfileLink(const Ref<DeepLinkData>& link) {
    // The link can only change an address that an account on this device uses.
    const bool changesEmail = !String::IsNullOrEmpty(link->NewEmail) && AuthenticateCmd::IsEmail(link->NewEmail) &&
                              AppModel::Auth().HasEmail(link->CurrentEmail);
    if (!changesEmail && !link->Restart) return;
    const auto question = changesEmail ? Localized("model-launch-changeEmail", link->CurrentEmail, link->NewEmail)
                                       : Localized("model-launch-logInAgain");
    Ask(question, [link, changesEmail] {
        // Reset the password first, because the account is found by its old e-mail address.
        if (link->Restart && link->ClearPassword) AppModel::Auth().ResetPasswords(link->CurrentEmail);
        if (changesEmail) AppModel::Auth().ChangeEmails(link->CurrentEmail, link->NewEmail);
        if (!link->Restart) return;
        // If the stored password was removed, the player must enter it at the next login.
        const auto option = link->ClearPassword ? AuthOption::InteractionRequired : AuthOption::Default;
        StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::With(option)});
    });
}

}
