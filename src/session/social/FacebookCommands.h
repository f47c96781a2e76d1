#pragma once

#include "net/WrapperCmd.h"
#include "session/login/BaseAuthExtCmd.h"

namespace vantrel {

class FacebookCredentials;

// Commands for the player's Facebook account. Use them only on the main thread. After an error, `ResultDto` contains
// the message of Facebook or of its SDK.

/// Initialises the Facebook SDK. Execute this once, when the program starts. Don't wait for its end, because the
/// command never finishes if the device has no Facebook SDK.
class InitFacebookCmd : public WrapperCmd<InitFacebookCmd, Void, String> {
public:
    InitFacebookCmd() : WrapperCmd("InitFacebookCmd") {}
    void Execute() override;
};

/// Reports to Facebook that the player has opened the game. Waits until the Facebook SDK is ready.
class ActivateFacebookCmd : public WrapperCmd<ActivateFacebookCmd, Void, String> {
public:
    ActivateFacebookCmd() : WrapperCmd("ActivateFacebookCmd") {}
    void Execute() override;
};

class FacebookLoginCmd : public WrapperCmd<FacebookLoginCmd, Void, String> {
public:
    explicit FacebookLoginCmd(const List<String>& permissions, bool publishPermissions = false)
        : WrapperCmd("FacebookLoginCmd"), _permissions(permissions), _publishPermissions(publishPermissions) {}
    void Execute() override;

private:
    const List<String> _permissions;
    const bool _publishPermissions;
};

class FacebookLogoutCmd : public WrapperCmd<FacebookLogoutCmd, Void, String> {
public:
    FacebookLogoutCmd() : WrapperCmd("FacebookLogoutCmd") {}
    void Execute() override;
};

/// Asks the player for permission to publish posts.
class FacebookShareLoginCmd : public WrapperCmd<FacebookShareLoginCmd, Void, String> {
public:
    explicit FacebookShareLoginCmd(const List<String>& permissions)
        : WrapperCmd("FacebookShareLoginCmd"), _permissions(permissions) {}
    void Execute() override;

private:
    const List<String> _permissions;
};

/// The other account of the game to which the Facebook account is already linked.
class ConnectFbAccountError : public Object {
    VANTREL_OBJECT(ConnectFbAccountError)
    int64_t UserId = 0;
    bool BoundToGlobalId = false;
    bool BoundToViber = false;
    int32_t Code = 0;
};
class FbAccountReconnectDto : public Object {
    VANTREL_OBJECT(FbAccountReconnectDto)
    int64_t KnownUserId = 0;
};
class ConnectFacebookInput : public Object {
    VANTREL_OBJECT(ConnectFacebookInput)
    Ref<FbAccountReconnectDto> ReconnectData;
    bool AllowShowProfile = false;
};
class ConnectFacebookOutput : public Object {
    VANTREL_OBJECT(ConnectFacebookOutput)
    Ref<ConnectFbAccountError> Error;
};
/// Links the player's account in the game to the player's Facebook account. If the Facebook account is already linked
/// to another account of the game, the command succeeds, but the output contains an `Error`. To move the link, repeat
/// the command with the id of the other game account as `knownSocialId`.
class ConnectFacebookCmd : public BaseAuthExtCmd<ConnectFacebookCmd, ConnectFacebookInput, ConnectFacebookOutput> {
public:
    ConnectFacebookCmd(const String& knownSocialId, bool allowShowProfile);

protected:
    void OnSending(AuthRequestDto& dto) override;
    void OnOk() override;

private:
    const Ref<FacebookCredentials> _credentials;
};

/// Lets the player log in to Facebook. Then links the Facebook account to the player's account in the game, if it isn't
/// linked yet.
class LoginAndConnectFacebookCmd : public WrapperCmd<LoginAndConnectFacebookCmd, Void, Void> {
public:
    enum class ResultType : int32_t {
        AlreadyBoundToAnotherId = 0, AlreadyBoundToThisId = 1, SuccessBound = 2, NeedsToRebound = 3,
        ConnectionError = 4, CancelledRequest = 5 };

    LoginAndConnectFacebookCmd() : WrapperCmd("LoginAndConnectFacebookCmd") {}
    void Execute() override;

    ResultType Result{};
    /// A message for the player. Can be null.
    String Message;
    /// The other account of the game to which the Facebook account is already linked. Set if the result is
    /// `NeedsToRebound`.
    Ref<ConnectFbAccountError> OtherAccount;

private:
    void OnLoggedIn();
    void Connect();
    void FinishWith(ResultType result, bool isLoggedIn, bool isOk);
};

/// Loads the player's profile from Facebook.
class LoadFacebookAccountInfoCmd : public WrapperCmd<LoadFacebookAccountInfoCmd, Void, String> {
public:
    LoadFacebookAccountInfoCmd() : WrapperCmd("UpdateFacebookAccountCmd") {}
    void Execute() override;
};

/// Loads from Facebook which permissions the player has given to the game. If Facebook doesn't return them, the game
/// keeps the permissions that it already knows, and the command still succeeds.
class LoadFacebookPermissionsCmd : public WrapperCmd<LoadFacebookPermissionsCmd, Void, String> {
public:
    LoadFacebookPermissionsCmd() : WrapperCmd("LoadFacebookPermissionsCmd") {}
    void Execute() override;
};

class RequestFacebookAdditionalPermissionsCmd
    : public WrapperCmd<RequestFacebookAdditionalPermissionsCmd, Void, String> {
public:
    explicit RequestFacebookAdditionalPermissionsCmd(const List<String>& permissions)
        : WrapperCmd("RequestFacebookAdditionalPermissionsCmd"), _permissions(permissions) {}
    void Execute() override;

private:
    const List<String> _permissions;
};

/// Facebook gives a player a different id in each application of a publisher. Loads all these ids and sends them to the
/// game server.
class RequestFacebookBusinessIdsCmd : public WrapperCmd<RequestFacebookBusinessIdsCmd, Void, String> {
public:
    RequestFacebookBusinessIdsCmd() : WrapperCmd("RequestFacebookBusinessIdsCmd") {}
    void Execute() override;
};

/// Copies the player's name, photo and other data from Facebook to the game, and sends them to the game server. Also
/// updates the friends. Execute this after each login to the game.
class UpdateFacebookAccountCmd : public WrapperCmd<UpdateFacebookAccountCmd, Void, Void> {
public:
    UpdateFacebookAccountCmd() : WrapperCmd("UpdateFacebookAccountCmd") {}
    void Execute() override;

private:
    void OnLoaded();
};

}
