/*
 * Fills the inputs of the login commands and applies their results on the device. Each constructor
 * gathers its arguments and the current device state, and Send() of the base class puts them into
 * the envelope of a request. OnOk() runs only after the last response and its actions. LogoutCmd
 * and ProcessActionCmd leave this path: one delays its first request, the other hands new actions
 * to an existing chain. The last two commands use no envelope, so their responses can't request
 * actions.
 */
#include "session/login/AuthCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/settings/BuildSettings.h"
#include "platform/social/FacebookTrackingManager.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/ExplicitLoginData.h"
#include "services/accounts/LoginParams.h"
#include "services/accounts/UserSocialData.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/settings/SettingsManager.h"
#include "session/login/AuthActionsChain.h"
#include "session/refresh/SendLastChanges.h"

namespace vantrel {

// The same key can stand for different fields: "d" is `ClientData` here, but `DeviceData` in
// GetManifestInput.
VANTREL_TYPE(AuthenticateInput, Object,
    FIELD(ExplicitLoginData, "ld"),
    FIELD(ClientData, "d"),
    FIELD(DeviceData, "dd"))
VANTREL_TYPE(ConnectToGlobalIdInput, Object,
    FIELD(CreateNewAccount, "n"),
    FIELD(GlobalCredentials, "c"))
VANTREL_TYPE(ConnectToGlobalIdOutput, Object,
    FIELD(Confirmed, "c"))
VANTREL_TYPE(GetActionLinkInput, Object,
    FIELD(Action, "a"),
    FIELD(Locale, "c"),
    FIELD(Url, "u"))
VANTREL_TYPE(SetAllowShowProfileInput, Object,
    FIELD(AllowShow, "a"))
VANTREL_TYPE(SetDeviceTokenInput, Object,
    FIELD(DeviceType, "d"),
    FIELD(DeviceToken, "t"))
VANTREL_TYPE(ProcessActionInput, Object,
    FIELD(Action, "a"))
VANTREL_TYPE(ProcessActionOutput, Object,
    FIELD(SequenceAction, "s"))
VANTREL_TYPE(GetManifestInput, Object,
    FIELD(AppId, "a"),
    FIELD(KnownHash, "k"),
    FIELD(DeviceData, "d"))
VANTREL_TYPE(LogRequiredBundlesDownloadInput, Object,
    FIELD(UserId, "u"),
    FIELD(AdvertiserId, "i"))

AuthenticateCmd::AuthenticateCmd(const Ref<ExplicitLoginData>& explicitLogin)
    : BaseAuthExtCmd("AuthenticateExtended", /*allowErrorPopup=*/false) {
    Input = New<AuthenticateInput>();
    Input->ExplicitLoginData = explicitLogin;
    Input->ClientData = AppModel::Auth().ClientData();
    Input->DeviceData = AppModel::Settings().Device();
    // Fixed at construction. The device data can be null, and an empty token counts as none.
    _isTokenSet = Input->DeviceData && !String::IsNullOrEmpty(Input->DeviceData->PushNotificationsToken);
}

/// For example, "a@b.c" is accepted: an "@" and a later dot, each with at least one character before and after it.
bool AuthenticateCmd::IsEmail(const String& text) {
    const auto email = text.ViewOrEmpty();
    if (email.empty()) return true;
    if (email.find('\n') != std::string_view::npos) return false;
    // Find the last dot, but not at the end of the text, because at least one character must follow it.
    const auto withoutLastCharacter = email.substr(0, email.size() - 1);
    const auto dot = withoutLastCharacter.rfind('.');
    constexpr size_t FirstPossibleDot = 3;  // as in "a@b.c"
    if (dot == std::string_view::npos || dot < FirstPossibleDot) return false;
    const auto at = email.find('@', 1);  // starts at 1, because the first character can't be the "@"
    // The first possible "@" leaves the widest gap before the dot, so no later one needs a try.
    // "ab@.c" fails, because 2 + 1 isn't less than 3.
    return at != std::string_view::npos && at + 1 < dot;
}

bool AuthenticateCmd::IsPassword(const String& text) {
    const auto password = text.ViewOrEmpty();
    if (password.empty()) return true;
    // The size counts bytes. This equals the number of characters, because the bytes of a
    // non-ASCII character fail the range check whether `char` is signed or not.
    return password.size() >= 6 && password.size() <= 40 && std::all_of(password.begin(), password.end(), [](char c) {
               return c > ' ' && c <= '~' && c != '"' && c != '\'' && c != '<' && c != '>';
           });
}

// A hint also ends the command as a success, so the caller's callbacks run although the player
// isn't logged in yet.
void AuthenticateCmd::OnOk() {
    if (!ResultDto || ResultDto->Hint || !ResultDto->Success) return;
    AppModel::Auth().SetIsAuthenticated(true);
    AppModel::Auth().AddSuccessfulLogin();
}

ConnectToGlobalIdCmd::ConnectToGlobalIdCmd(const String& email, const String& password, bool createNew)
    : BaseAuthExtCmd("ConnectToGlobalId", /*allowErrorPopup=*/true) {
    Input = New<ConnectToGlobalIdInput>();
    Input->CreateNewAccount = createNew;
    Input->GlobalCredentials = New<GlobalAuthCredentials>();
    Input->GlobalCredentials->Email = email;
    Input->GlobalCredentials->Password = LoginParams::HashPassword(password);
}

void ConnectToGlobalIdCmd::OnOk() {
    // A missing output counts as unconfirmed. The flag is written in both cases, so false replaces
    // an earlier true.
    const bool isConfirmed = ResultDto && ResultDto->Confirmed;
    ChangeSocialData([=](UserSocialData& data) { data.IsApproved = isConfirmed; });
    FacebookTrackingManager::LogCompleteRegistration("orid");
}

GetActionLinkCmd::GetActionLinkCmd(LinkAction action, const String& url)
    : BaseAuthExtCmd("GetActionLinkExt", /*allowErrorPopup=*/true) {
    Input = New<GetActionLinkInput>();
    Input->Action = action;
    Input->Locale = AuthManager::RequestLocale();
    Input->Url = url;
}

// Null `results` mean the first request, which waits for SendLastChanges(). Later rounds go out at
// once, because the first one has already sent the changes and blocked the start of game commands.
// The callback holds a `Ref`, which keeps the command alive during the wait.
void LogoutCmd::Send(const List<Ref<DeviceAuthActionResult>>& results) {
    if (results) return BaseAuthExtCmd::Send(results);
    SendLastChanges([self = Ref(this)] {
        GameCmdCoordinator::SetStartBlocked(true);
        self->BaseAuthExtCmd::Send(nullptr);
    });
}

// Runs for a refusal, a cancellation and a missing response alike, and before the caller's error
// callbacks. After a successful logout, this class leaves the block in place.
void LogoutCmd::OnFailed(const Ref<vantrel::FaultDto>&) { GameCmdCoordinator::SetStartBlocked(false); }

SetAllowShowProfileCmd::SetAllowShowProfileCmd(bool allowShow)
    : BaseAuthExtCmd("SetAllowShowProfileExt", /*allowErrorPopup=*/true) {
    Input = New<SetAllowShowProfileInput>();
    Input->AllowShow = allowShow;
}

void SetAllowShowProfileCmd::OnOk() {
    // The flags are opposites: `AllowShow` = true stores `IncognitoMode` = false.
    ChangeSocialData([this](UserSocialData& data) { data.IncognitoMode = !Input->AllowShow; });
}

SetDeviceTokenAuthCmd::SetDeviceTokenAuthCmd(const String& token)
    : BaseAuthExtCmd("SetDeviceTokenExt", /*allowErrorPopup=*/false) {
    Input = New<SetDeviceTokenInput>();
    if (const auto device = AppModel::Settings().Device()) Input->DeviceType = device->DeviceType;
    Input->DeviceToken = token;
}

ProcessActionCmd::ProcessActionCmd(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain)
    : BaseAuthExtCmd("ProcessAction", /*allowErrorPopup=*/false), _chain(chain) {
    Input = New<ProcessActionInput>();
    Input->Action = action;
}

// The base class would start a new chain here. This command extends the existing one instead and
// returns true to finish at once. With false, it would wait for a ChainFinished() call that never
// comes.
bool ProcessActionCmd::ProcessResponse(const Ref<AuthResponseDto>& dto) {
    _chain->Extend(dto->Actions);
    return true;
}

namespace {

// The base class takes the complete input as a constructor argument, so it must be built before
// the constructor's body runs.
Ref<GetManifestInput> ManifestInput(const String& knownHash) {
    auto input = New<GetManifestInput>();
    input->AppId = BuildSettingsConfig::ApplicationId();
    input->KnownHash = knownHash;
    input->DeviceData = AppModel::Settings().Device();
    return input;
}

Ref<LogRequiredBundlesDownloadInput> DownloadInput(std::optional<int64_t> userId) {
    auto input = New<LogRequiredBundlesDownloadInput>();
    input->UserId = userId;
    input->AdvertiserId = DeviceManager::AdvertisingId();
    return input;
}

}

GetManifestCmd::GetManifestCmd(const String& knownHash)
    : BundleServiceCmd("GetBundlesManifest", ManifestInput(knownHash)) {}

LogRequiredBundlesDownloadCmd::LogRequiredBundlesDownloadCmd(std::optional<int64_t> userId)
    : AuthCmd("LogRequiredBunldesDownload", DownloadInput(userId)) {}

}
