#pragma once

#include "net/WrapperCmd.h"
#include "session/login/BaseAuthExtCmd.h"

namespace vantrel {

class FacebookCredentials;

// The player and his account in the network. These commands are for the main thread. What went wrong is the text in
// `ResultDto`: that of the network, or of a failed call to its library.

/// Once, when the program starts. Where the device has no such library, it never ends.
class InitFacebookCmd : public WrapperCmd<InitFacebookCmd, Void, String> {
public:
    InitFacebookCmd() : WrapperCmd("InitFacebookCmd") {}
    void Execute() override;
};

/// Tells the network that the game runs, as soon as its library is ready.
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

/// Asks the player to let the game publish.
class FacebookShareLoginCmd : public WrapperCmd<FacebookShareLoginCmd, Void, String> {
public:
    explicit FacebookShareLoginCmd(const List<String>& permissions)
        : WrapperCmd("FacebookShareLoginCmd"), _permissions(permissions) {}
    void Execute() override;

private:
    const List<String> _permissions;
};

/// Another account of the game has the one of the network.
class ConnectFbAccountError : public Object {
    VANTREL_OBJECT(ConnectFbAccountError)
    int64_t UserId = 0;
    bool BoundToGlobalId = false;
    bool BoundToViber = false;
    int32_t Code = 0;
};
class FbAccountReconnectDto : public Object {
    VANTREL_OBJECT(FbAccountReconnectDto)
    int64_t KnownFbUserId = 0;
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
/// Binds the account of who is logged in to the network. When another one has it, the command is OK but the answer has
/// an `Error`; `knownSocialId` names that account the second time, and it moves.
class ConnectFacebookCmd : public BaseAuthExtCmd<ConnectFacebookCmd, ConnectFacebookInput, ConnectFacebookOutput> {
public:
    ConnectFacebookCmd(const String& knownSocialId, bool allowShowProfile);

protected:
    void OnSending(AuthRequestDto& dto) override;
    void OnOk() override;

private:
    const Ref<FacebookCredentials> _credentials;
};

/// Logs in and binds the account, unless that has been done.
class LoginAndConnectFacebookCmd : public WrapperCmd<LoginAndConnectFacebookCmd, Void, Void> {
public:
    enum class ResultType : int32_t {
        AlreadyBoundToAnotherId = 0, AlreadyBoundToThisId = 1, SuccessBound = 2, NeedsToRebound = 3,
        ConnectionError = 4, CanceledRequest = 5 };

    LoginAndConnectFacebookCmd() : WrapperCmd("LoginAndConnectFacebookCmd") {}
    void Execute() override;

    ResultType Result{};
    /// For the player; may be absent.
    String Message;
    /// Who has the account; for `NeedsToRebound`.
    Ref<ConnectFbAccountError> ConnectionError;

private:
    void OnLoggedIn();
    void Connect();
    void FinishWith(ResultType result, bool isLoggedIn, bool isOk);
};

/// Asks the network who the player is.
class LoadFacebookAccountInfoCmd : public WrapperCmd<LoadFacebookAccountInfoCmd, Void, String> {
public:
    LoadFacebookAccountInfoCmd() : WrapperCmd("UpdateFacebookAccountCmd") {}
    void Execute() override;
};

/// OK also when the network didn't tell them.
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

/// Tells the game server what the network calls the player in the maker's other applications.
class RequestFacebookBusinessIdsCmd : public WrapperCmd<RequestFacebookBusinessIdsCmd, Void, String> {
public:
    RequestFacebookBusinessIdsCmd() : WrapperCmd("RequestFacebookBusinessIdsCmd") {}
    void Execute() override;
};

/// Brings what the game and its server know of the player in line with the network; his friends follow. After each
/// login.
class UpdateFacebookAccountCmd : public WrapperCmd<UpdateFacebookAccountCmd, Void, Void> {
public:
    UpdateFacebookAccountCmd() : WrapperCmd("UpdateFacebookAccountCmd") {}
    void Execute() override;

private:
    void OnLoaded();
};

}
