#include "screens/login/AccountPopups.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserGetNotesCmd.h"
#include "screens/controls/ShowMessage.h"
#include "screens/login/FacebookHelper.h"
#include "screens/login/ViberHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/LoginParams.h"
#include "services/settings/GameCluster.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "session/messenger/ViberCommands.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookCommands.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

static constinit Logger Log("AccountSelectionContext");

VANTREL_TYPE(AuthQuestionContext, PopupContextBase, VANTREL_ALERT_MEMBERS)
VANTREL_TYPE(AccountSelectionItemContext, Context,
    FIELD(IsSelected), FIELD(IsUserExist), FIELD(User), FIELD(NewUserText), FIELD(UserHasFacebook),
    FIELD(UserHasOrvandiId), FIELD(UserHasViber), METHOD(OnClick))
VANTREL_TYPE(AccountSelectionContext, PopupContextBase,
             FIELD(Title), FIELD(Description), FIELD(AdditionalActionText), FIELD(HasServerInfo),
             FIELD(ServerInfo), FIELD(IncognitoIsSupported), FIELD(IncognitoOn), FIELD(IsLoading), FIELD(Accounts),
             METHOD(OnMainAction), METHOD(OnAdditionalAction))
VANTREL_TYPE(ConfirmAccountPopupContext, PopupContextBase,
    FIELD(UserNote), FIELD(PopupTitle), FIELD(ConfirmationText), METHOD(OnConnect), METHOD(ClosePopup))

/// Returns the text of a possible answer to a question, for example "Cancel". Returns "" if the answer has no text.
static String TextOf(const Ref<QuestionOption>& option) {
    const auto text = option && option->TextData ? LocalizedText::TextOf(option->TextData->Text) : String();
    return text.IsNull() ? String("") : text;
}

Ref<QuestionOption> AuthQuestionContext::GetOption(int32_t index) const {
    const auto& options = CurrentState()->QuestionParams->Options;
    return options && index < options.Count() ? options[index] : nullptr;
}

void AuthQuestionContext::Set() {
    Message.Set(LocalizedText::TextOf(CurrentState()->QuestionParams->TextData->Text));
    FirstButtonText.Set(TextOf(GetOption(0)));
    SecondButtonText.Set(TextOf(GetOption(1)));
    ThirdButtonText.Set(TextOf(GetOption(2)));
    FirstButtonColor.Set(ButtonColor::Green);
}

void AuthQuestionContext::OnButton(int32_t button) {
    const auto state = CurrentState();
    const auto option = GetOption(button);
    CloseInNextFrame();
    if (option) state->OnOptionSelected.SafeInvoke(option);
}

/// Shows a game account that the player can select: the name of its player, or the account's id if the name is unknown.
/// Some questions also offer to start a new game. For this choice, shows a text instead of a name.
void AccountSelectionItemContext::Set(const Params& params) {
    _params = params;
    IsSelected.Set(false);
    const auto& account = *params.Option->SelectAccountData;
    const auto note = account.CreateNew ? nullptr : params.Note;
    if (note)
        NewUserText.Set("");  // the name of the player is shown instead
    else if (!account.CreateNew)
        NewUserText.SetLocalizedValue("forms-accountSelectionItem-unknownUser", vantrel::ToString(account.UserId));
    else if (account.Text)
        NewUserText.Set(account.Text->ToString());
    else
        NewUserText.SetLocalizedValue("forms-accountSelectionItem-newUserAvaliable");
    IsUserExist.Set(note != nullptr);
    User->SetStatic(note, params.ClusterId);
    UserHasFacebook.Set(account.FacebookAccount);
    UserHasOrvandiId.Set(account.GlobalAccount);
    UserHasViber.Set(account.ViberAccount && ViberHelper::IsAvailable());
}

static bool IsAccount(const Ref<QuestionOption>& option) { return static_cast<bool>(option->SelectAccountData); }

/// Asks which game account the player wants to use. Loads the names of the accounts' players, and then lists the
/// accounts.
void AccountSelectionContext::Set() {
    const auto& state = *CurrentState();
    const auto& question = state.QuestionParams;
    if (!question || !question->SelectAccountData || question->Options.IsNullOrEmpty()) {
        Log.Error("There is nothing to choose from");
        return CloseWithError();
    }
    Title.Set(LocalizedText::TextOf(question->SelectAccountData->Title));
    Description.Set(LocalizedText::TextOf(question->SelectAccountData->Description));
    IncognitoIsSupported.Set(state.ShowIncognitoMode);
    IncognitoOn->Set(state.IncognitoModeEnabled);
    const auto cluster = AppModel::Auth().GetCluster(state.ClusterId);
    HasServerInfo.Set(cluster != nullptr);
    ServerInfo->Set(cluster, nullptr);

    // One of the options isn't an account. It has its own button, for example for cancelling.
    _additionalOption = question->Options.FirstOrDefault([](const auto& option) { return !IsAccount(option); });
    const auto text = TextOf(_additionalOption);
    AdditionalActionText.Set(text == "" ? Localizer::SafeLocalize("global-app_cancel") : text);

    // The address of the game world is needed to load the players' names. If it is unknown, show the accounts without
    // names.
    if (!cluster) return Fill(nullptr);
    IsLoading.Set(true);
    const auto ids = question->Options.Where(&IsAccount).Select([](const Ref<QuestionOption>& option) {
        return AuthManager::CreateSocialId(option->SelectAccountData->UserId);
    });
    New<UserGetNotesCmd>(ids.ToList(), /*updateNotes=*/false)
        ->SetCluster(state.ClusterId)
        ->IgnoreSession()
        ->DisableErrorPopup()
        ->IfOk([self = Ref(this)](const Ref<UserGetNotesCmd>& cmd) { self->Fill(cmd->Notes()); })
        ->IfError({this, &AccountSelectionContext::CloseWithError})
        ->Execute();
}

/// Fills the list of accounts. `notes` contains the names of their players. It is null if the names are unknown.
void AccountSelectionContext::Fill(const List<Ref<UserNote>>& notes) {
    IsLoading.Set(false);
    const Action<const Ref<QuestionOption>&> select(this, &AccountSelectionContext::Select);
    const auto items = CurrentState()->QuestionParams->Options.Where(&IsAccount).Select([&](const auto& option) {
        const auto id = AuthManager::CreateSocialId(option->SelectAccountData->UserId);
        const auto note =
            notes ? notes.FirstOrDefault([&](const auto& each) { return each->SocialId == id; }) : nullptr;
        return AccountSelectionItemContext::Params{option, note, CurrentState()->ClusterId, select};
    });
    Accounts->Set(items);
}

void AccountSelectionContext::CloseWithError() {
    if (std::exchange(_resultSelected, true)) return;
    const auto state = CurrentState();
    ClosePopup();
    state->OnErrorCallback.SafeInvoke();
}

void AccountSelectionContext::Select(const Ref<QuestionOption>& option) {
    _selectedOption = option;
    for (int32_t i = 0; i < Accounts->Count(); ++i)
        (*Accounts)[i]->IsSelected.Set((*Accounts)[i]->Option() == option);
}

void AccountSelectionContext::OnMainAction() {
    if (_selectedOption)
        Answer(_selectedOption);
    else
        ShowMessage("forms-accountSelection-serverSelectionError");
}

void AccountSelectionContext::OnAdditionalAction() { Answer(_additionalOption); }

void AccountSelectionContext::Answer(const Ref<QuestionOption>& option) {
    if (std::exchange(_resultSelected, true)) return;
    const auto state = CurrentState();
    ClosePopup();
    state->OnOptionSelected.SafeInvoke(option, !IncognitoOn->IsOn);
}

/// The player's Facebook or Viber account was connected to another game account, so the player has chosen one of the
/// two game accounts. Shows the player of the chosen game account, and asks for a confirmation.
void ConfirmAccountPopupContext::Set() {
    const auto& state = *CurrentState();
    const bool isFacebook = state.Type == AccountType::Facebook;
    PopupTitle.SetLocalizedValue(isFacebook ? "popups-FBConnection-title" : "popups-viberConnection-title");
    ConfirmationText.SetLocalizedValue(isFacebook ? "popups-FBConnection-confirmation"
                                                  : "popups-viberConnection-confirmation");
    const auto cluster = AppModel::Auth().GetCurrentClusterId().value_or(0);
    if (const auto note = AppModel::UserNotes().GetBySocialId(state.SocialUserId))
        return UserNote->SetStatic(note, cluster);
    New<UserGetNotesCmd>(List<String>{state.SocialUserId}, /*updateNotes=*/true)
        ->IfOk([self = Ref(this), cluster](const Ref<UserGetNotesCmd>& cmd) {
            const auto notes = cmd->Notes();
            self->UserNote->SetStatic(notes ? notes.FirstOrDefault() : nullptr, cluster);
        })
        ->Execute();
}

void ConfirmAccountPopupContext::OnDisabled() {
    if (!_needLogout) return;
    if (CurrentState()->Type == AccountType::Facebook)
        FacebookHelper::Logout();
    else
        Service<ViberHelper>()->Logout();
}

/// The player has confirmed the choice between the current game account and the one that Facebook or Viber is connected
/// to. If the player keeps the current account, connects Facebook or Viber to it. Otherwise restarts the game with the
/// other account.
void ConfirmAccountPopupContext::OnConnect() {
    const bool isFacebook = CurrentState()->Type == AccountType::Facebook;
    // `KnownSocialId` is empty if the player has chosen the other game account.
    const bool keepsCurrentAccount = !String::IsNullOrEmpty(CurrentState()->KnownSocialId);
    if (keepsCurrentAccount) return isFacebook ? ConnectFacebook() : ConnectViber();
    // Closing this popup usually signs the player out of the social network. Prevent this, because the restart needs
    // the player to stay signed in.
    _needLogout = false;
    const auto cluster = AppModel::Auth().GetCurrentClusterId();
    const auto& social = AppModel::Social();
    Service<ILoginManager>()->RequestRestart(
        isFacebook ? LoginParams::Facebook(AuthOption::Default, social.Facebook->CreateCredentials(), cluster)
                   : LoginParams::Viber(AuthOption::Default, social.Viber->CreateCredentials(), cluster));
}

/// Connects the player's Facebook account to the current game account, and closes the popup. Until now, Facebook was
/// connected to the game account `KnownSocialId`.
void ConfirmAccountPopupContext::ConnectFacebook() {
    const auto onOk = [self = Ref(this)](const Ref<ConnectFacebookCmd>& cmd) {
        if (cmd->ResultDto && cmd->ResultDto->Error) return ShowMessage("forms-settings-profile-facebookConnectError");
        self->_needLogout = false;  // closing the popup must not sign the player out of the network now
        New<UpdateFacebookAccountCmd>()->Execute();
        ShowMessage("forms-settings-profile-facebookConnected");
    };
    Do(New<ConnectFacebookCmd>(CurrentState()->KnownSocialId, CurrentState()->AllowShowProfile)
           ->IfOk(onOk)
           ->IfFinished({this, &ConfirmAccountPopupContext::CloseNow}));
}

/// Connects the player's Viber account to the current game account, and closes the popup. Until now, Viber was
/// connected to the game account `KnownSocialId`.
void ConfirmAccountPopupContext::ConnectViber() {
    const auto onOk = [self = Ref(this)](const Ref<ConnectToViberCmd>& cmd) {
        if (cmd->ResultDto && cmd->ResultDto->Error) return ShowMessage("forms-settings-profile-viberConnectError");
        self->_needLogout = false;  // closing the popup must not sign the player out of the network now
        Service<ViberHelper>()->LoggedInEvent.Dispatch();
        ShowMessage("forms-settings-profile-viberConnected");
    };
    Do(New<ConnectToViberCmd>(CurrentState()->KnownSocialId, CurrentState()->AllowShowProfile)
           ->IfOk(onOk)
           ->IfFinished({this, &ConfirmAccountPopupContext::CloseNow}));
}

}
