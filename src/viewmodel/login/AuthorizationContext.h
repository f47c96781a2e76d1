#pragma once

#include "viewmodel/PopupContext.h"

namespace vantrel {

class GameCluster;
class LoginParams;

class AuthorizationState : public Object {
public:
    /// Begins with the form for e-mail and password.
    bool OrvandiIdMode = false;
    String Email;
    String PasswordHash;
};

/// How the player wants to enter the game: with an account of this device, as a new player, by e-mail or by a network.
class AuthorizationContext : public PopupContext<AuthorizationState> {
    VANTREL_OBJECT(AuthorizationContext)
    /// 0: the ways in; 1: the form.
    IntProperty ShowMode;
    StringProperty Email;
    StringProperty Password;
    StringProperty AdditionalInfoText;
    BoolProperty IsAdditionalInfoAvaliable;
    BoolProperty IsContinueBlockAvaliable;
    BoolProperty IsContinueBlockUserAvaliable;
    BoolProperty ContinueBlockUserHasFacebook;
    BoolProperty ContinueBlockUserHasOrvandiId;
    BoolProperty ContinueBlockUserHasViber;
    StringProperty ContinueInfoText;

    void OnEnter();
    void OnForgotPassword();
    void OnNewGame();
    void OnContinueGame();
    void OnSupport();
    void OnOrvandiLogin() { ShowMode.Set(1); }
    void OnBackClick();

protected:
    void Set() override;
    void SetUp() override;

private:
    void OnNewGameClusterSelected(const Ref<GameCluster>& cluster);
    void LoginWithNewUser(int32_t clusterId);
    void SelectServer(bool isNewGame);
    void Restart(const Ref<LoginParams>& params);

    String _passwordHash;
};

}
