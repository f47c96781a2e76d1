#pragma once

#include "base/Enum.h"
#include "screens/profile/InvitationContexts.h"
#include "screens/profile/ViralitySharingContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// To what the game's account is bound, so that the player can get at it from another device.
class ProfileContext : public RefreshableContext {
    VANTREL_OBJECT(ProfileContext)
public:
    /// As the social network calls the player; "" while he isn't bound to it.
    StringProperty Name;
    StringProperty Email;
    /// To an e-mail address.
    BoolProperty IsAuthorized;
    /// The player has confirmed that.
    BoolProperty IsApproved;
    StringProperty LogoutInfoText;
    // The networks and the games service that the device has, and what a tap does there.
    BoolProperty CanUseFacebook, ViberIsAvailable, ViberIsConnected;
    /// From a network, in the building for it, which may have to be built.
    BoolProperty CanInviteFriends;
    /// There is a way to bring friends, or some have come.
    BoolProperty HasInvitations;
    BoolProperty GooglePlayIsAvailable, GooglePlayIsAuthenticated;
    StringProperty FacebookText, ViberText, GooglePlayText;
    Child<ViralityInfoTabContext> ViralityBlock;
    Child<ViralitySharingContext> Sharing{FormType::SettingsForm};

    void OnChangeEmail();
    void OnChangePassword();
    void OnSendNewEmail();
    /// The ways to an e-mail account.
    void OnOrvandiClick();
    void OnLogout();
    /// Enters as somebody else, but stays logged in here.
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
};

/// `FormType::LoginForm`
class LoginState : public Object {
public:
    VANTREL_NESTED_ENUM(Operation, int32_t, LoginWithAccount = 0, LinkAccount = 1)

    Operation ShowState;
    explicit LoginState(Operation operation = Operation::LoginWithAccount) : ShowState(operation) {}
};

/// `PopupType::OrvandiSignInPopup`: a new e-mail account, or one that the player has.
class OrvandiSignInPopupContext : public PopupContextBase {
    VANTREL_OBJECT(OrvandiSignInPopupContext)
    void OnSignUp();
    /// Enters as whoever it belongs to.
    void OnSignIn();
    void OnConnect();
};

/// Enters with an e-mail account, or binds the game's account to it.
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
};

/// Makes an e-mail account and binds the game's account to it.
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
