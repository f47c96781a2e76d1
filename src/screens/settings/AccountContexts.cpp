#include "screens/settings/AccountContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticData.h"
#include "model/messages/InvitationWrapper.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/login/AuthorizationContext.h"
#include "screens/login/FacebookHelper.h"
#include "screens/login/GamesService.h"
#include "screens/login/ViberHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/LoginParams.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "session/login/AuthCommands.h"
#include "session/social/FacebookAccountInfo.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/WaitingViewManager.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

VANTREL_TYPE(ProfileContext, RefreshableContext,
    FIELD(Name), FIELD(Email), FIELD(IsAuthorized), FIELD(IsApproved), FIELD(NotAuthorizedTextInfo),
    FIELD(LogoutInfoText), METHOD(OnChangeEmail), METHOD(OnChangePassword), METHOD(OnSendNewEmail),
    METHOD(OnOrvandiClick), METHOD(OnLogout), METHOD(OnLogoutWithoutLogout), METHOD(OnSignIn), METHOD(OnInviteFriends),
    FIELD(CanInviteFriends), FIELD(HasInvitations), FIELD(CanUseFacebook), FIELD(FacebookText), FIELD(ViberIsAvailable),
    FIELD(ViberText), FIELD(ViberIsConnected), METHOD(OnViberFriends), FIELD(GooglePlayIsAvailable),
    FIELD(GooglePlayIsAuthenticated), FIELD(GooglePlayText), FIELD(ViralityBlock), FIELD(Sharing),
    METHOD(OnFacebookClick), METHOD(OnViberClick), METHOD(OnGooglePlayClick), METHOD(OnGooglePlayAchievementsClick))
VANTREL_TYPE(OrvandiSignInPopupContext, PopupContextBase,
             METHOD(OnSignUp), METHOD(OnSignIn), METHOD(OnConnect), METHOD(ClosePopup))
VANTREL_TYPE(LoginContext, FormContextBase,
    FIELD(FirstDescription), FIELD(SecondDescription), FIELD(ActionText), FIELD(EMail), FIELD(Password),
    METHOD(OnActionClick), METHOD(OnRestorePassword))
VANTREL_TYPE(RegistrationContext, FormContextBase,
    FIELD(EMail), FIELD(Password), FIELD(ConfirmPassword), METHOD(OnSend))

static Ref<GetActionLinkCmd> OpeningLink(LinkAction action) {
    return New<GetActionLinkCmd>(action)->IfOk(
        [](const Ref<GetActionLinkCmd>& cmd) { AppViewModel::AppView()->OpenUrl(cmd->Link()); });
}

static void Restart(const Ref<LoginParams>& params) { Service<ILoginManager>()->RequestRestart(params); }

/// Returns a command that signs the player out. The server ignores all actions after that, so the command blocks the
/// screen.
static Ref<LogoutCmd> LoggingOff(Action<> onOk) {
    const auto setScreenState = [](UserEditState state) {
        return [state] { AppViewModel::WaitingView()->SetWaitingView(state); };
    };
    return New<LogoutCmd>()
        ->IfStarting(setScreenState(UserEditState::Blocked))
        ->IfOk(std::move(onOk))
        ->IfError(setScreenState(UserEditState::Unblocked));
}

static Ref<IAchievementsPlugin> Games() { return GamesService::Plugin(); }

void ProfileContext::Subscribe(const UserReadGuard&) {
    const auto& facebook = *AppModel::Social().Facebook;
    Subscriber.Enable(facebook.OnLogInOut);
    Subscriber.Enable(facebook.OnInfoUpdate);
    Subscriber.Enable(facebook.OnInit);
    Subscriber.Enable(Service<ViberHelper>()->LoggedInEvent);
}

/// Shows the e-mail address of the player's account, and whether the player has confirmed it. Guests have connected
/// neither an e-mail address nor Facebook. They lose their base when they sign out, so `LogoutInfoText` warns them.
void ProfileContext::ShowEmailAccount() {
    const auto account = AppModel::Auth().GetCurrent();
    const auto player = AppModel::Settings().SocialUser();
    const bool hasEmail = account && account->GlobalCredentials;
    IsAuthorized.Set(hasEmail);
    // Without an address, there is nothing to confirm.
    IsApproved.Set(!hasEmail || (player && player->Data && player->Data->IsApproved));
    Email.Set(hasEmail ? account->GlobalCredentials->Email : String(""));
    // A player who has signed in with Facebook may have connected an e-mail address before.
    const bool hasOtherLogin = FacebookHelper::IsConnected() && player && player->Data && player->Data->OrvandiGlobalId;
    NotAuthorizedTextInfo.SetLocalizedValue(hasOtherLogin ? "forms-settings-profile-fbLoginInfo"
                                                          : "forms-settings-profile-info");
    LogoutInfoText.SetLocalizedValue(hasEmail || FacebookHelper::IsConnected()
                                         ? "forms-settings-logout_description_nonGuest"
                                         : "forms-settings-logout_description_guest");
}

/// Decides whether the tab shows the button "Invite friends", and whether it shows the rewards for invited friends.
void ProfileContext::ShowInvitations(const UserReadGuard& user) {
    const bool hasNetwork = CanUseFacebook && Features()->FacebookInvitationsEnabled;
    // The player invites friends in the logistics centre, so this is only possible if the server has this building.
    CanInviteFriends.Set(hasNetwork && StaticData::GetObjectType(BuildingTypeId::BuildingIdLogisticsCenter));
    const bool hasFriends = user.Invitation().HasData() && !user.Invitation().AcceptedInvitations().IsNullOrEmpty();
    HasInvitations.Set(hasNetwork || hasFriends || !String::IsNullOrEmpty(Features()->Share->Link()));
}

/// Shows which accounts are connected to the game: e-mail, Facebook, Viber and Google Play. Also shows the buttons for
/// connecting or signing out of them, and for inviting friends.
void ProfileContext::Refresh(const UserReadGuard& user) {
    CanUseFacebook.Set(FacebookHelper::CanUse());
    ShowInvitations(user);

    const auto facebook = FacebookHelper::IsConnected() ? AppModel::Social().Facebook->AccountInfo() : nullptr;
    Name.Set(facebook && !facebook->Name.IsNull() ? facebook->Name : String(""));
    FacebookText.SetLocalizedValue(FacebookHelper::IsConnected() ? "forms-settings-profile-facebookLogout"
                                                                 : "forms-settings-profile-facebook");
    ViberIsAvailable.Set(ViberHelper::IsAvailable());
    ViberIsConnected.Set(ViberHelper::IsConnected());
    ViberText.SetLocalizedValue(ViberIsConnected ? "forms-settings-profile-viberLogout"
                                                 : "forms-settings-profile-viber");
    GooglePlayIsAvailable.Set(Games()->IsAvailable());
    GooglePlayIsAuthenticated.Set(Games()->IsAuthenticated());
    GooglePlayText.SetLocalizedValue(GooglePlayIsAuthenticated ? "forms-settings-profile-googlePlayLogout"
                                                               : "forms-settings-profile-googlePlay");
    ShowEmailAccount();
}

void ProfileContext::OnChangeEmail() { Do(OpeningLink(LinkAction::ChangeEmail)); }
void ProfileContext::OnChangePassword() { Do(OpeningLink(LinkAction::ChangePassword)); }

void ProfileContext::OnSendNewEmail() {
    Do(New<SendConfirmationEmailCmd>()->IfOk([] { ShowMessage("forms-settings-profile-confirmationEmailSent"); }));
}

void ProfileContext::OnOrvandiClick() { AppViewModel::Popups()->Open(PopupType::OrvandiSignInPopup); }

void ProfileContext::OnLogoutWithoutLogout() { Restart(LoginParams::With(AuthOption::InteractionRequired)); }

void ProfileContext::OnSignIn() {
    AppViewModel::Forms()->Open(New<LoginState>(LoginState::Operation::LoginWithAccount));
}

/// Asks the player for confirmation. Then signs the player out of the game and of the social networks, and restarts the
/// game with the sign-in screen.
void ProfileContext::OnLogout() {
    const auto account = AppModel::Auth().GetCurrent();
    if (!account) return;
    const auto question = Warning(Localized(account->IsGuest() ? "popup-logoutConfirmation-text_guest"
                                                               : "popup-logoutConfirmation-text_nonGuest"));
    question->Buttons = DialogResult::Ok | DialogResult::Cancel;
    // Guests lose their base by signing out. For all other players, signing out is harmless, so their button is green.
    if (!account->IsGuest()) question->FirstButtonColor = ButtonColor::Green;
    Ask(question, LoggingOff([account] {
            AppModel::Auth().RemoveSuccessfulLogin(*account);
            Games()->Logout();
            Service<ViberHelper>()->Logout();
            FacebookHelper::Logout();
            AppModel::Advertising().ReportNextLoginAsFirst();
            Service<ILocalNotificationManager>()->CancelAll();
            Restart(LoginParams::With(AuthOption::InteractionRequired));
        }));
}

void ProfileContext::OnInviteFriends() {
    const auto user = AppModel::ReadUser();
    if (user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdLogisticsCenter))
        AppViewModel::Forms()->Open(New<ViralityState>(ViralityTab::ViralityInfo));
    else
        FormManagerExtensions::OpenObjectInfo(StaticData::GetObjectType(BuildingTypeId::BuildingIdLogisticsCenter));
}

static void AskToLogOut(const char* key, Action<> logOut) {
    Ask(Choice(Localized(key)), std::move(logOut));
}

void ProfileContext::OnFacebookClick() {
    if (FacebookHelper::IsConnected())
        AskToLogOut("popup-logoutConfirmation-facebookLogout", &FacebookHelper::Logout);
    else
        FacebookHelper::LoginAndConnect();
}

void ProfileContext::OnViberClick() {
    const auto viber = Service<ViberHelper>();
    if (ViberHelper::IsConnected())
        AskToLogOut("popup-logoutConfirmation-viberLogout", [viber] { viber->Logout(); });
    else
        viber->LoginAndConnect();
}

void ProfileContext::OnViberFriends() { AppViewModel::Popups()->Open(PopupType::ViberFriendsPopup); }

void ProfileContext::OnGooglePlayClick() {
    if (Games()->IsAuthenticated()) {
        Games()->Logout();
        return MarkAsDirty();
    }
    GamesService::Login([self = Ref(this)] { self->MarkAsDirty(); });
}

void ProfileContext::OnGooglePlayAchievementsClick() { Games()->ShowAchievements(); }

void OrvandiSignInPopupContext::OnSignUp() {
    AppViewModel::Forms()->Open(FormType::RegistrationForm);
    ClosePopup();
}

void OrvandiSignInPopupContext::OnSignIn() {
    AppViewModel::Forms()->Open(New<LoginState>(LoginState::Operation::LoginWithAccount));
    ClosePopup();
}

void OrvandiSignInPopupContext::OnConnect() {
    AppViewModel::Forms()->Open(New<LoginState>(LoginState::Operation::LinkAccount));
    ClosePopup();
}

void LoginContext::Initialize(const UserReadGuard&) {
    const bool links = NotEmptyState()->ShowState == LoginState::Operation::LinkAccount;
    TitleText.SetLocalizedValue(links ? "forms-signIn-linkHeader" : "forms-signIn-header");
    FirstDescription.SetLocalizedValue(links ? "forms-login-linkTopDescription" : "forms-login-loginTopDescription");
    SecondDescription.SetLocalizedValue(links ? "forms-login-linkBottomDescription"
                                              : "forms-login-loginBottomDescription");
    ActionText.SetLocalizedValue(links ? "forms-signIn-link" : "forms-signIn-signIn");
}

/// Returns the key of the first error in the e-mail address, or null if it is valid.
static const char* CheckEmail(const String& email) {
    if (email == "") return "forms-registration-errorEmptyEmail";
    return AuthenticateCmd::IsEmail(email) ? nullptr : "forms-registration-errorNotValidEmail";
}

/// Called when the player has entered the e-mail address and the password of an existing account. Depending on
/// `ShowState`, connects this account to the current base, or switches to the base of this account.
void LoginContext::OnActionClick() {
    if (IsBusy) return;
    const auto email = EMail.Value().Trim();
    if (const auto* error = CheckEmail(email)) return ShowMessage(error);
    if (Password.Value() == "") return ShowMessage("forms-registration-errorEmptyPass");
    if (CurrentState->ShowState == LoginState::Operation::LinkAccount)
        ConnectToGameAccount(email);
    else
        SignIn(email);
}

/// Connects the current base to the existing account with this e-mail address.
void LoginContext::ConnectToGameAccount(const String& email) {
    AppModel::Advertising().ReportNextLoginAsFirst();
    Do(New<ConnectToGlobalIdCmd>(email, Password, /*createNew=*/false), [] {
        ShowMessage("forms-settings-signIn-linkSuccess");
        AppViewModel::Forms()->OpenPrevious();
    });
}

/// Restarts the game with the base of this e-mail account.
void LoginContext::SignIn(const String& email) {
    // Don't sign the player out of the current account here. If the new password is wrong, the player can return to
    // this account.
    WarnGuestBefore([params = LoginParams::Global(email, LoginParams::HashPassword(Password.Value()))] {
        AppModel::Advertising().ReportNextLoginAsFirst();
        Restart(params);
    });
}

void LoginContext::OnRestorePassword() { Do(OpeningLink(LinkAction::ForgotPassword)); }

void RegistrationContext::Initialize(const UserReadGuard&) { TitleText.SetLocalizedValue("forms-registration-header"); }

void RegistrationContext::OnDisabled() {
    Password.Set("");
    ConfirmPassword.Set("");
}

/// Shows a message together with the rules for passwords.
static void ShowWithRules(const char* key) {
    AppViewModel::Dialogs()->OpenMessageBox(
        Format("{0}\n{1}", Localized(key), Localized("forms-registration-errorInvalidPass")));
}

/// Creates an account with the entered e-mail address and password, and connects the current base to it. If the e-mail
/// address or the password isn't valid, shows a message instead.
void RegistrationContext::OnSend() {
    const auto email = EMail.Value().Trim();
    if (const auto* error = CheckEmail(email)) return ShowMessage(error);
    if (Password.Value() == "" || ConfirmPassword.Value() == "")
        return ShowWithRules("forms-registration-errorEmptyPass");
    if (Password.Value() != ConfirmPassword.Value()) return ShowWithRules("forms-registration-errorNotSamePass");
    if (!AuthenticateCmd::IsPassword(Password)) return ShowMessage("forms-registration-errorInvalidPass");
    Do(New<ConnectToGlobalIdCmd>(email, Password, /*createNew=*/true), [] {
        const auto player = AppModel::Settings().SocialUser();
        const bool isApproved = player && player->Data && player->Data->IsApproved;
        ShowMessage(isApproved ? "forms-registration-successAndConfirmed" : "forms-registration-success");
        AppViewModel::Forms()->OpenPrevious();
    });
}

}
