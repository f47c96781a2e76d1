#include "screens/login/AuthorizationContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/map/UserNote.h"
#include "model/messages/UserGetNotesCmd.h"
#include "screens/login/FacebookHelper.h"
#include "screens/login/ViberHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/LoginParams.h"
#include "services/settings/GameCluster.h"
#include "services/text/Localizer.h"
#include "session/login/AuthCommands.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/login/ILoginManager.h"
#include "viewmodel/login/ServerSelectionState.h"

namespace vantrel {

VANTREL_TYPE(AuthorizationContext, PopupContextBase,
    FIELD(ShowMode), FIELD(Email), FIELD(Password), FIELD(AdditionalInfoText), FIELD(IsContinueBlockAvailable),
    FIELD(IsContinueBlockUserAvailable), FIELD(ContinueBlockUserHasFacebook), FIELD(ContinueBlockUserHasOrvandiId),
    FIELD(ContinueBlockUserHasViber), FIELD(ContinueBlockUser), FIELD(IsContinueBlockUserInLoading),
    FIELD(IsUserLoadingFailed), FIELD(ContinueInfoText), FIELD(HasOtherGuest), FIELD(CanUseFacebook),
    FIELD(ShowViberButton), METHOD(OnFacebookLogin), METHOD(OnViberLogin), METHOD(OnEnter), METHOD(OnForgotPassword),
    METHOD(OnNewGame), METHOD(OnContinueGame), METHOD(OnContinueAsGuest), METHOD(OnSupport), METHOD(OnOrvandiLogin),
    METHOD(OnBackClick))

/// The password field shows this text if the device has stored the hash of a password. The text isn't a password. When
/// the player changes the field, the game uses the new text instead of the stored hash.
static constexpr const char* PasswordPlaceholder = "clod_xhnc";

void WarnGuestBefore(Action<> logIn) {
    const auto account = AppModel::Auth().GetCurrent();
    if (account && account->IsGuest())
        Ask(Warning(Localizer::SafeLocalize("forms-login-leaveGuestWarning")), std::move(logIn));
    else
        logIn();
}

void AuthorizationContext::SetUp() {
    Password.OnChange.Subscribe([this] {
        if (Password.Value() != PasswordPlaceholder) _passwordHash = nullptr;
    });
}

/// Shows the ways to enter the game. If the device has only one stored account, also shows its player.
void AuthorizationContext::Set() {
    const auto& state = CurrentState();
    const bool hasEmail = state && !String::IsNullOrEmpty(state->Email);
    Email.Set(hasEmail ? state->Email : "");
    _passwordHash = hasEmail ? state->PasswordHash : nullptr;
    Password.Set(String::IsNullOrEmpty(_passwordHash) ? "" : PasswordPlaceholder);
    const auto& auth = AppModel::Auth();
    const int32_t accounts = auth.GetUsersCount();
    // The only account can be in another game world than the current one.
    const auto account = accounts == 1 ? auth.GetFirstBlock()->GetUserByPriority() : auth.GetCurrent();
    // Guests can open their base only on this device, so they see a warning.
    AdditionalInfoText.SetLocalizedValue(account && account->IsGuest() ? "forms-autorization-additionalLoginInfo-guest"
                                                                       : "forms-autorization-additionalLoginInfo");
    IsContinueBlockAvailable.Set(accounts > 0);
    IsContinueBlockUserAvailable.Set(accounts == 1);
    if (accounts == 1) LoadUserNote(*auth.GetFirstBlock());  // the game world with the only account
    const auto cluster = auth.GetCurrentClusterId();
    const auto guest = cluster ? auth.GetGuest(*cluster) : nullptr;
    HasOtherGuest.Set(guest && guest != account);
    ContinueInfoText.SetLocalizedValue(accounts == 1 && !HasOtherGuest ? "forms-autorization-continueBlock_singleUser"
                                                     : "forms-autorization-continueBlock_severalUsers");
    CanUseFacebook.Set(FacebookHelper::CanUse());
    ShowViberButton.Set(ViberHelper::IsAvailable());
    AppModel::Advertising().Report(EAdvertisingEvent::LoginScreen);
    // `OrvandiIdMode` opens the form for the e-mail address, because an Orvandi ID is a sign-in with an e-mail address.
    constexpr int32_t Options = 0, EmailForm = 1;
    ShowMode.Set(state && state->OrvandiIdMode ? EmailForm : Options);
}

/// Shows the account that is stored on this device, with its sign-in methods and the player's name. `block` contains
/// the device's accounts in one game world. A guest account is shown only if there is no other.
void AuthorizationContext::LoadUserNote(const ClusterBlock& block) {
    const auto& user = block.NonGuest;
    ContinueBlockUserHasFacebook.Set(user && user->FacebookCredentials);
    ContinueBlockUserHasOrvandiId.Set(user && user->GlobalCredentials);
    ContinueBlockUserHasViber.Set(user && user->ViberCredentials && ViberHelper::IsAvailable());
    const auto account = block.GetUserByPriority();
    if (!account || !account->Credentials || !block.Cluster) return;
    IsContinueBlockUserInLoading.Set(true);
    RequestNote(account->Credentials->Id, block.Cluster->Id, /*mayHaveMoved=*/true);
}

void AuthorizationContext::RequestNote(int64_t socialId, int32_t clusterId, bool mayHaveMoved) {
    const Ref self(this);
    const auto end = [self](bool isKnown) {
        self->IsUserLoadingFailed.Set(!isKnown);
        self->IsContinueBlockUserInLoading.Set(false);
    };
    New<UserGetNotesCmd>(List<String>{AuthManager::CreateSocialId(socialId)}, /*updateNotes=*/false)
        ->SetCluster(clusterId)
        ->IgnoreSession()
        ->DisableErrorPopup()
        ->IfOk([=](const Ref<UserGetNotesCmd>& cmd) {
            const auto notes = cmd->Notes();
            self->ContinueBlockUser->SetStatic(notes ? notes.FirstOrDefault() : nullptr, clusterId);
            end(true);
        })
        ->IfError([=] {
            if (!mayHaveMoved) return end(false);
            New<GetClustersInfoCmd>(/*allowErrorPopup=*/false)
                ->IfFinished([=] { self->RequestNote(socialId, clusterId, /*mayHaveMoved=*/false); })
                ->Execute();
        })
        ->Execute();
}

void AuthorizationContext::Restart(const Ref<LoginParams>& params) {
    ClosePopup();
    Service<ILoginManager>()->RequestRestart(params);
}

/// Signs in with the e-mail address and the password. Shows a message if one of them is missing or invalid.
void AuthorizationContext::OnEnter() {
    const auto email = Email.Value().Trim();
    const auto showError = [](const char* key) {
        AppViewModel::Dialogs()->OpenMessageBox(Localizer::SafeLocalize(key));
    };
    if (String::IsNullOrEmpty(email)) return showError("forms-registration-errorEmptyEmail");
    if (!AuthenticateCmd::IsEmail(email)) return showError("forms-registration-errorNotValidEmail");
    if (String::IsNullOrEmpty(Password.Value())) return showError("forms-registration-errorEmptyPass");
    // The device stores only the hash of a known password, and the field shows a placeholder. Use the stored hash if
    // the player hasn't typed another password.
    const auto hash =
        String::IsNullOrEmpty(_passwordHash) ? LoginParams::HashPassword(Password.Value().View()) : _passwordHash;
    const auto logIn = [self = Ref(this), params = LoginParams::Global(email, hash)] {
        AppModel::Advertising().ReportNextLoginAsFirst();
        self->Restart(params);
    };
    // After a wrong password, this form already contains the address. Don't ask the same question again.
    const bool isNextTry = CurrentState() && !String::IsNullOrEmpty(CurrentState()->Email);
    if (isNextTry)
        logIn();
    else
        WarnGuestBefore(logIn);
}

void AuthorizationContext::OnForgotPassword() {
    Do(New<GetActionLinkCmd>(LinkAction::ForgotPassword)
           ->IfOk([](const Ref<GetActionLinkCmd>& cmd) { AppViewModel::AppView()->OpenUrl(cmd->Link()); }));
}

/// Opens the list of game worlds. The player starts a new game or continues an existing one in the selected world.
void AuthorizationContext::SelectServer(bool isNewGame) {
    auto state = New<ServerSelectionState>();
    state->View = isNewGame ? ServerSelectionState::ViewState::NewGame : ServerSelectionState::ViewState::Continue;
    state->OnClusterSelect = [self = Ref(this), isNewGame](const Ref<GameCluster>& cluster) {
        if (isNewGame)
            self->OnNewGameClusterSelected(cluster);
        else
            self->Restart(LoginParams::Cluster(cluster->Id));
    };
    AppViewModel::CloseAllPopups();
    AppViewModel::Popups()->Open(state);
}

void AuthorizationContext::OnNewGame() {
    const auto clusters = AppModel::Auth().GetClusters();
    if (clusters && clusters.Count() == 1)
        OnNewGameClusterSelected(clusters[0]);
    else
        SelectServer(true);
}

void AuthorizationContext::OnNewGameClusterSelected(const Ref<GameCluster>& cluster) {
    if (!AppModel::Auth().HasGuest(cluster->Id)) return LoginWithNewUser(cluster->Id);
    Ask(Warning(Localizer::SafeLocalize("forms-login-hasGuestAccountWarning")), &LoginWithNewUser, cluster->Id);
}

void AuthorizationContext::LoginWithNewUser(int32_t clusterId) {
    FacebookHelper::Logout();
    Service<ViberHelper>()->Logout();
    AppModel::Advertising().ReportNextLoginAsFirst();
    AppViewModel::CloseAllPopups();
    AppViewModel::RestartAndContinue(LoginParams::NewGame(clusterId, AuthOption::ForceLogin));
}

void AuthorizationContext::OnContinueGame() {
    const auto clusters = AppModel::Auth().GetUserClusterIds();
    if (clusters.Count() == 1)
        Restart(LoginParams::Cluster(clusters[0]));
    else if (clusters.Count() > 1)
        SelectServer(false);
}

/// Returns to the guest account of this device. A login always uses the other account if the device knows one. So
/// forgets the other account, to which the player can return with the e-mail address and the password.
void AuthorizationContext::OnContinueAsGuest() {
    auto& auth = AppModel::Auth();
    const int32_t cluster = *auth.GetCurrentClusterId();
    auth.SetDeviceUser(cluster, nullptr, /*guest=*/false);
    Restart(LoginParams::Cluster(cluster));
}

void AuthorizationContext::OnFacebookLogin() {
    FacebookHelper::Logout();
    FacebookHelper::Login([self = Ref(this)] {
        self->Restart(LoginParams::Facebook(AuthOption::Default, AppModel::Social().Facebook->CreateCredentials()));
    });
}

void AuthorizationContext::OnViberLogin() {
    const auto viber = Service<ViberHelper>();
    viber->Logout();
    viber->Login([self = Ref(this)] {
        self->Restart(LoginParams::Viber(AuthOption::Default, AppModel::Social().Viber->CreateCredentials()));
    });
}

void AuthorizationContext::OnSupport() { Restart(LoginParams::With(AuthOption::Support)); }

void AuthorizationContext::OnBackClick() {
    if (!CurrentState() || !CurrentState()->OrvandiIdMode) {
        ShowMode.Set(0);
        return;
    }
    Restart(LoginParams::With(AppModel::Auth().HasState() ? AuthOption::InteractionRequired : AuthOption::ClearLogin));
}

}
