#pragma once

#include "screens/controls/UserNoteContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/login/AuthorizationState.h"

namespace vantrel {

class ClusterBlock;
class GameCluster;
class LoginParams;

/// Calls `logIn`, which opens the base of another account. If the player is a guest now, first warns that the current
/// base is only on this device.
void WarnGuestBefore(Action<> logIn);

/// The popup where the player chooses how to enter the game. It offers the stored account, a new game, an e-mail
/// address or a social network.
class AuthorizationContext : public PopupContext<AuthorizationState> {
    VANTREL_OBJECT(AuthorizationContext)
public:
    /// 0: the list of options, 1: the form for e-mail and password.
    IntProperty ShowMode;
    StringProperty Email;
    StringProperty Password;
    StringProperty AdditionalInfoText;
    BoolProperty IsContinueBlockAvailable;
    BoolProperty IsContinueBlockUserAvailable;
    // The player whose account is stored on this device.
    Child<UserNoteContext> ContinueBlockUser;
    BoolProperty IsContinueBlockUserInLoading;
    BoolProperty IsUserLoadingFailed;
    BoolProperty ContinueBlockUserHasFacebook;
    BoolProperty ContinueBlockUserHasOrvandiId;
    BoolProperty ContinueBlockUserHasViber;
    StringProperty ContinueInfoText;
    /// True if this device has a guest account beside the account that the player used last.
    BoolProperty HasOtherGuest;
    /// True if the device supports Facebook.
    BoolProperty CanUseFacebook;
    /// True if the device supports Viber.
    BoolProperty ShowViberButton;

    void OnEnter();
    void OnForgotPassword();
    void OnNewGame();
    void OnContinueGame();
    void OnContinueAsGuest();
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
    /// Loads the player's public data, such as the name. If the game world doesn't answer at the known address and
    /// `mayHaveMoved` is true, asks for its new address.
    void RequestNote(int64_t socialId, int32_t clusterId, bool mayHaveMoved);
    void OnNewGameClusterSelected(const Ref<GameCluster>& cluster);
    static void LoginWithNewUser(int32_t clusterId);
    void SelectServer(bool isNewGame);
    void Restart(const Ref<LoginParams>& params);

    String _passwordHash;
};

}
