#pragma once

#include "screens/controls/UserNoteContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/login/AuthorizationState.h"

namespace vantrel {

class ClusterBlock;
class GameCluster;
class LoginParams;

/// How the player wants to enter the game: with an account of this device, as a new player, by e-mail or by a network.
class AuthorizationContext : public PopupContext<AuthorizationState> {
    VANTREL_OBJECT(AuthorizationContext)
public:
    /// 0: the ways in; 1: the form.
    IntProperty ShowMode;
    StringProperty Email;
    StringProperty Password;
    StringProperty AdditionalInfoText;
    BoolProperty IsContinueBlockAvaliable;
    BoolProperty IsContinueBlockUserAvaliable;
    // Who that is.
    Child<UserNoteContext> ContinueBlockUser;
    BoolProperty IsContinueBlockUserInLoading;
    BoolProperty IsUserLoadingFailed;
    BoolProperty ContinueBlockUserHasFacebook;
    BoolProperty ContinueBlockUserHasOrvandiId;
    BoolProperty ContinueBlockUserHasViber;
    StringProperty ContinueInfoText;
    // The networks that the device has.
    BoolProperty CanUseFacebok;
    BoolProperty ShowViberButton;

    void OnEnter();
    void OnForgotPassword();
    void OnNewGame();
    void OnContinueGame();
    void OnFacebookLogin();
    void OnViberLogin();
    void OnSupport();
    void OnOrvandiLogin() { ShowMode.Set(1); }
    void OnBackClick();

protected:
    void Set() override;
    void SetUp() override;

private:
    void LoadUserNote(const ClusterBlock& block);
    /// Asks where the world is now if it doesn't answer at the address that the device knows.
    void RequestNote(int64_t socialId, int32_t clusterId, bool mayHaveMoved);
    void OnNewGameClusterSelected(const Ref<GameCluster>& cluster);
    void LoginWithNewUser(int32_t clusterId);
    void SelectServer(bool isNewGame);
    void Restart(const Ref<LoginParams>& params);

    String _passwordHash;
};

}
