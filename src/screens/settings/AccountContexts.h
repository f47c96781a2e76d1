#pragma once

#include "base/Enum.h"
#include "screens/profile/InvitationContexts.h"
#include "screens/profile/ViralitySharingContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// The tab with the accounts that are connected to the game account. They allow the player to continue on another
/// device.
class ProfileContext : public RefreshableContext {
    VANTREL_OBJECT(ProfileContext)
public:
    /// The player's name in the social network, or "" if no social network is connected.
    StringProperty Name;
    StringProperty Email;
    /// True if an e-mail address is connected.
    BoolProperty IsAuthorized;
    /// True if the player has confirmed the e-mail address.
    BoolProperty IsApproved;
    StringProperty LogoutInfoText;
    // `CanUseFacebook` and `ViberIsAvailable` are true if the device supports this network. `ViberIsConnected` is true
    // if the player's account is connected to Viber.
    BoolProperty CanUseFacebook, ViberIsAvailable, ViberIsConnected;
    /// True if the player can invite friends from a social network. The button opens the building for this, which may
    /// not be built yet.
    BoolProperty CanInviteFriends;
    /// True if the player can invite friends or has already invited some.
    BoolProperty HasInvitations;
    BoolProperty GooglePlayIsAvailable, GooglePlayIsAuthenticated;
    StringProperty FacebookText, ViberText, GooglePlayText;
    Child<ViralityInfoTabContext> ViralityBlock;
    Child<ViralitySharingContext> Sharing{FormType::SettingsForm};

    void OnChangeEmail();
    void OnChangePassword();
    void OnSendNewEmail();
    /// Opens a popup where the player creates or connects an account with an e-mail address. Orvandi is the operator of
    /// the game.
    void OnOrvandiClick();
    void OnLogout();
    /// Restarts the game with the sign-in screen, where the player can choose another account. Doesn't sign out of the
    /// current one.
    void OnLogoutWithoutLogout();
    void OnSignIn();
    void OnInviteFriends();
    void OnFacebookClick();
    void OnViberClick();
    void OnViberFriends();
    void OnGooglePlayClick();
    void OnGooglePlayAchievementsClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowEmailAccount();
    void ShowInvitations(const UserReadGuard& user);
};

/// Parameters of the screen where the player signs in with an e-mail address.
class LoginState : public Object {
public:
    VANTREL_NESTED_ENUM(Operation, int32_t, LoginWithAccount = 0, LinkAccount = 1)

    Operation ShowState;
    explicit LoginState(Operation operation = Operation::LoginWithAccount) : ShowState(operation) {}
};

/// The popup `PopupType::OrvandiSignInPopup`. The player creates a new e-mail account or uses an existing one.
class OrvandiSignInPopupContext : public PopupContextBase {
    VANTREL_OBJECT(OrvandiSignInPopupContext)
    void OnSignUp();
    /// Signs in with an existing e-mail account and switches to its player.
    void OnSignIn();
    void OnConnect();
};

/// The screen where the player signs in with an e-mail address, or connects this login to the current game account.
class LoginContext : public FormContext<LoginState> {
    VANTREL_OBJECT(LoginContext)
public:
    StringProperty FirstDescription, SecondDescription, ActionText;
    StringProperty EMail{""}, Password{""};

    void OnActionClick();
    void OnRestorePassword();

protected:
    void Initialize(const UserReadGuard& user) override;
    void OnDisabled() override { Password.Set(""); }

private:
    void ConnectToGameAccount(const String& email);
    void SignIn(const String& email);
};

/// The screen where the player creates a login with an e-mail address and connects it to the game account.
class RegistrationContext : public FormContextBase {
    VANTREL_OBJECT(RegistrationContext)
public:
    StringProperty EMail{""}, Password{""}, ConfirmPassword{""};

    void OnSend();

protected:
    void Initialize(const UserReadGuard& user) override;
    void OnDisabled() override;
};

}
