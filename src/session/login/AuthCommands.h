#pragma once

#include <optional>

#include "model/config/manifest/VersionedManifest.h"
#include "services/accounts/ClientData.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/settings/DeviceData.h"
#include "session/login/AuthCmd.h"
#include "session/login/AuthenticateOutput.h"
#include "session/login/BaseAuthExtCmd.h"

namespace vantrel {

class ExplicitLoginData;
class GlobalAuthCredentials;

// The commands to the authentication service and to its bundle service.

class AuthenticateInput : public Object {
    VANTREL_OBJECT(AuthenticateInput)
    Ref<vantrel::ExplicitLoginData> ExplicitLoginData;
    Ref<vantrel::ClientData> ClientData;
    Ref<vantrel::DeviceData> DeviceData;
};

/// Logs in with the account `explicitLogin`, which the player has chosen. If it is null, logs in with the account that
/// is stored on the device.
class AuthenticateCmd : public BaseAuthExtCmd<AuthenticateCmd, AuthenticateInput, AuthenticateOutput> {
public:
    explicit AuthenticateCmd(const Ref<ExplicitLoginData>& explicitLogin = nullptr);

    /// Returns true if the request contained the device's token for push notifications. Otherwise the token must be
    /// sent separately.
    bool IsTokenSet() const noexcept { return _isTokenSet; }

    // IsEmail() and IsPassword() check the input of the e-mail forms. They accept an empty text, because the forms show
    // a different message for it.
    static bool IsEmail(const String& text);
    /// Accepts 6 to 40 ASCII characters without spaces, quotes and angle brackets.
    static bool IsPassword(const String& text);

protected:
    void OnOk() override;

private:
    bool _isTokenSet;
};

class ConnectToGlobalIdInput : public Object {
    VANTREL_OBJECT(ConnectToGlobalIdInput)
    bool CreateNewAccount = false;
    Ref<vantrel::GlobalAuthCredentials> GlobalCredentials;
};
class ConnectToGlobalIdOutput : public Object {
    VANTREL_OBJECT(ConnectToGlobalIdOutput)
    bool Confirmed = false;
};
/// Links the player's account to an e-mail address and a password. `createNew` registers this address. Otherwise the
/// address must already be registered.
class ConnectToGlobalIdCmd
    : public BaseAuthExtCmd<ConnectToGlobalIdCmd, ConnectToGlobalIdInput, ConnectToGlobalIdOutput> {
public:
    ConnectToGlobalIdCmd(const String& email, const String& password, bool createNew);

protected:
    void OnOk() override;
};

VANTREL_ENUM(LinkAction, int32_t,
    ChangePassword = 1, ChangeEmail = 2, ForgotPassword = 3, InviteUser = 4, RedirectToForum = 5, RedirectToNews = 6)

class GetActionLinkInput : public Object {
    VANTREL_OBJECT(GetActionLinkInput)
    LinkAction Action = {};
    String Locale;
    String Url;
};
/// Requests the URL of a web page that the player wants to open, such as the forum or the page for a new password.
class GetActionLinkCmd : public BaseAuthExtCmd<GetActionLinkCmd, GetActionLinkInput, String> {
public:
    explicit GetActionLinkCmd(LinkAction action, const String& url = nullptr);
    const String& Link() const noexcept { return ResultDto; }
};

/// Updates the device's information about the game's worlds (clusters).
class GetClustersInfoCmd : public BaseAuthExtCmd<GetClustersInfoCmd, Void, Void> {
public:
    explicit GetClustersInfoCmd(bool allowErrorPopup) : BaseAuthExtCmd("GetClustersInfo", allowErrorPopup) {}
};

/// Ends the player's session. First sends the player's last actions, because the server ignores them after the logout.
class LogoutCmd : public BaseAuthExtCmd<LogoutCmd, Void, Void> {
public:
    LogoutCmd() : BaseAuthExtCmd("Logoff", /*allowErrorPopup=*/true) {}

protected:
    void Send(const List<Ref<DeviceAuthActionResult>>& results) override;
    void OnCancelledByService(const Ref<vantrel::FaultDto>& fault) override { ShowFault(fault); }
    void OnFailed(const Ref<vantrel::FaultDto>& fault) override;
};

class SendConfirmationEmailCmd : public BaseAuthExtCmd<SendConfirmationEmailCmd, Void, Void> {
public:
    SendConfirmationEmailCmd() : BaseAuthExtCmd("SendConfirmationEmailExt", /*allowErrorPopup=*/true) {}
};

class SetAllowShowProfileInput : public Object {
    VANTREL_OBJECT(SetAllowShowProfileInput)
    bool AllowShow = false;
};
/// Sets whether other players can see the profile.
class SetAllowShowProfileCmd : public BaseAuthExtCmd<SetAllowShowProfileCmd, SetAllowShowProfileInput, Void> {
public:
    explicit SetAllowShowProfileCmd(bool allowShow);

protected:
    void OnOk() override;
};

class SetDeviceTokenInput : public Object {
    VANTREL_OBJECT(SetDeviceTokenInput)
    DeviceOSId DeviceType = DeviceOSId::None;
    String DeviceToken;
};
/// Sends the device's token for push notifications to the authentication service.
class SetDeviceTokenAuthCmd : public BaseAuthExtCmd<SetDeviceTokenAuthCmd, SetDeviceTokenInput, Void> {
public:
    explicit SetDeviceTokenAuthCmd(const String& token);
};

VANTREL_ENUM(SequenceAction, int32_t, Proceed = 0, Stop = 1, Rollback = 2)

class ProcessActionInput : public Object {
    VANTREL_OBJECT(ProcessActionInput)
    Ref<DeviceAuthAction> Action;
};
class ProcessActionOutput : public Object {
    VANTREL_OBJECT(ProcessActionOutput)
    vantrel::SequenceAction SequenceAction = vantrel::SequenceAction::Proceed;
};
/// Sends an action of an `AuthActionsChain` back to the authentication service, so that the service can decide how the
/// chain goes on. If the response contains further actions, the chain carries them out next.
class ProcessActionCmd : public BaseAuthExtCmd<ProcessActionCmd, ProcessActionInput, ProcessActionOutput> {
public:
    ProcessActionCmd(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain);

protected:
    bool ProcessResponse(const Ref<AuthResponseDto>& dto) override;

private:
    const Ref<AuthActionsChain> _chain;
};

class GetManifestInput : public Object {
    VANTREL_OBJECT(GetManifestInput)
    int32_t AppId = 0;
    String KnownHash;
    Ref<vantrel::DeviceData> DeviceData;
};
/// Requests the manifest, which lists the content bundles. `knownHash` is the hash of the manifest that the device has
/// stored. If this manifest is still current, the service doesn't send it again.
class GetManifestCmd : public BundleServiceCmd<GetManifestCmd, GetManifestInput, ManifestDto> {
public:
    explicit GetManifestCmd(const String& knownHash);
};

class LogRequiredBundlesDownloadInput : public Object {
    VANTREL_OBJECT(LogRequiredBundlesDownloadInput)
    std::optional<int64_t> UserId;
    String AdvertiserId;
};
/// Reports to the authentication service that the device has started to download the content without which the game
/// can't start.
class LogRequiredBundlesDownloadCmd
    : public AuthCmd<LogRequiredBundlesDownloadCmd, LogRequiredBundlesDownloadInput, Void> {
public:
    explicit LogRequiredBundlesDownloadCmd(std::optional<int64_t> userId);
};
}
