#pragma once

#include "base/Enum.h"
#include "screens/profile/InvitationContexts.h"
#include "screens/profile/ViralitySharingContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// The settings tab where players connect their base to an e-mail address, Facebook, Viber or Google Play Games. With
/// the e-mail address, they can continue the game on another device.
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
    /// Suggests connecting an e-mail address. Shown if `IsAuthorized` is false.
    StringProperty NotAuthorizedTextInfo;
    StringProperty LogoutInfoText;
    // `CanUseFacebook` and `ViberIsAvailable` are true if Facebook or Viber can be used on this device.
    // `ViberIsConnected` is true if the player's account is connected to Viber.
    BoolProperty CanUseFacebook, ViberIsAvailable, ViberIsConnected;
    /// True if the tab shows the button "Invite friends". Players invite friends in the logistics centre. If the player
    /// hasn't built it yet, the button opens the description of this building.
    BoolProperty CanInviteFriends;
    /// True if the tab shows the rewards for invited friends. It hides them if the player can't invite friends and
    /// hasn't invited any before.
    BoolProperty HasInvitations;
    BoolProperty GooglePlayIsAvailable, GooglePlayIsAuthenticated;
    StringProperty FacebookText, ViberText, GooglePlayText;
    Child<ViralityInfoTabContext> ViralityBlock;
    Child<ViralitySharingContext> Sharing{FormType::SettingsForm};

    void OnChangeEmail();
    void OnChangePassword();
    void OnSendNewEmail();
    /// Opens the popup for connecting an e-mail address. Orvandi is the company that runs the game, and its accounts
    /// use e-mail addresses.
    void OnOrvandiClick();
    void OnLogout();
    /// Called by the button "Switch account". Restarts the game with the popup where the player chooses an account.
    /// Doesn't sign the player out, so the current account stays among the choices.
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
class LoginState : public StateFor<FormType::LoginForm> {
public:
    VANTREL_NESTED_ENUM(Operation, int32_t, LoginWithAccount = 0, LinkAccount = 1)

    Operation ShowState;
    explicit LoginState(Operation operation = Operation::LoginWithAccount) : ShowState(operation) {}
};

/// The popup `PopupType::OrvandiSignInPopup`. The player creates a new e-mail account or uses an existing one.
class OrvandiSignInPopupContext : public PopupContextBase {
    VANTREL_OBJECT(OrvandiSignInPopupContext)
    void OnSignUp();
    /// Opens the sign-in screen. The player leaves the current base and continues with the base of another e-mail
    /// address.
    void OnSignIn();
    /// Opens the sign-in screen. The player keeps the current base and connects it to an existing e-mail account.
    void OnConnect();
};

/// The screen where the player enters the e-mail address and the password of an existing account. Depending on
/// `LoginState`, the player switches to the base of this account, or connects the account to the current base.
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
