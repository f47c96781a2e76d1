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

// The commands to the authentication service, and the one to its bundle service.

class AuthenticateInput : public Object {
    VANTREL_OBJECT(AuthenticateInput)
    Ref<vantrel::ExplicitLoginData> ExplicitLoginData;
    Ref<vantrel::ClientData> ClientData;
    Ref<vantrel::DeviceData> DeviceData;
};

/// Lets an account in: the given one, or the device's own.
class AuthenticateCmd : public BaseAuthExtCmd<AuthenticateCmd, AuthenticateInput, AuthenticateOutput> {
public:
    explicit AuthenticateCmd(const Ref<ExplicitLoginData>& explicitLogin = nullptr);

    /// The device's token for push notifications went along; one that comes later is sent on its own.
    bool IsTokenSetted() const noexcept { return _isTokenSetted; }

    // What the e-mail forms take; both take an empty text.
    static bool IsEmail(const String& text);
    /// 6 to 40 ASCII characters without spaces, quotes and angle brackets.
    static bool IsPassword(const String& text);

protected:
    void OnOk() override;

private:
    bool _isTokenSetted;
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
/// Binds the account to an e-mail address, of a new account or an old one.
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
/// Asks for the address of a page for this account.
class GetActionLinkCmd : public BaseAuthExtCmd<GetActionLinkCmd, GetActionLinkInput, String> {
public:
    explicit GetActionLinkCmd(LinkAction action, const String& url = nullptr);
    const String& Link() const noexcept { return ResultDto; }
};

/// Refreshes what the device knows of the worlds.
class GetClustersInfoCmd : public BaseAuthExtCmd<GetClustersInfoCmd, Void, Void> {
public:
    explicit GetClustersInfoCmd(bool allowErrorPopup) : BaseAuthExtCmd("GetClustersInfo", allowErrorPopup) {}
};

/// Ends the player's session. What he has done last is sent before, as the server takes nothing of him afterwards.
class LogoffCmd : public BaseAuthExtCmd<LogoffCmd, Void, Void> {
public:
    LogoffCmd() : BaseAuthExtCmd("Logoff", true) {}

protected:
    void Send(const List<Ref<DeviceAuthActionResult>>& results) override;
    void OnTakenBack(const Ref<vantrel::FaultDto>& fault) override { Tell(fault); }
    void OnFailed(const Ref<vantrel::FaultDto>& fault) override;
};

class SendConfirmationEmailCmd : public BaseAuthExtCmd<SendConfirmationEmailCmd, Void, Void> {
public:
    SendConfirmationEmailCmd() : BaseAuthExtCmd("SendConfirmationEmailExt", true) {}
};

class SetAllowShowProfileInput : public Object {
    VANTREL_OBJECT(SetAllowShowProfileInput)
    bool AllowShow = false;
};
/// Whether other players may see the profile.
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
/// Where push notifications for this account go.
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
/// Gives an action back to the service. Its failure is that of the chain, and told there. The actions that it answers
/// join the chain this one came from.
class ProcessActionCmd : public BaseAuthExtCmd<ProcessActionCmd, ProcessActionInput, ProcessActionOutput> {
public:
    ProcessActionCmd(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain);

protected:
    bool ProcessResponse(const Ref<AuthResponseDto>& dto) override;

private:
    const Ref<AuthActionsChain> _chain;
};

class Get404Cmd : public BaseAuthExtCmd<Get404Cmd, Void, Void> {
public:
    explicit Get404Cmd(bool allowErrorPopup) : BaseAuthExtCmd("Get404", allowErrorPopup) {}
};

class GetManifestInput : public Object {
    VANTREL_OBJECT(GetManifestInput)
    int32_t AppId = 0;
    String KnownHash;
    Ref<vantrel::DeviceData> DeviceData;
};
/// Asks for the manifest of the content bundles, unless the device has it under that hash.
class GetManifestCmd : public BundleServiceCmd<GetManifestCmd, GetManifestInput, ManifestDto> {
public:
    explicit GetManifestCmd(const String& knownHash);
};

class LogRequiredBunldesDownloadInput : public Object {
    VANTREL_OBJECT(LogRequiredBunldesDownloadInput)
    std::optional<int64_t> UserId;
    String AdvertiserId;
};
/// Tells the service that the download of content has begun.
class LogRequiredBunldesDownloadCmd
    : public AuthCmd<LogRequiredBunldesDownloadCmd, LogRequiredBunldesDownloadInput, Void> {
public:
    explicit LogRequiredBunldesDownloadCmd(std::optional<int64_t> userId);
};
}
