/*
 * Defines the sign-in command and two smaller commands for the game server. MakeInput() collects
 * the sign-in data from the settings: the social user, the device, the referrer and the time zone.
 * The first SignInCmd constructor sends this data, and the second one sends the data of an
 * existing command to another address.
 */
#include "services/login/SignInCommands.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Url.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/config/StaticData.h"
#include "model/player/ClientInfo.h"
#include "model/player/UserSocialData.h"
#include "services/login/NetworkConnectionDto.h"
#include "services/settings/CommonSocialData.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(SignInDto, Object, "Assets.Core.Model.Login.SignInDto",
    FIELD(UserSocialData, "s"),
    FIELD(FriendSocialIds, "f"),
    FIELD(InvitedByUserSocialId, "i"),
    FIELD(SocialInvitationNetworkId, "cn"),
    FIELD(UrlParams, "l"),
    FIELD(ReferrerUrlParams, "ref"),
    FIELD(ClientTimezoneOffset, "t"),
    FIELD(KnownStaticDataHashes, "h"),
    FIELD(BundleName, "bn"),
    FIELD(ClientInfo, "c"),
    FIELD(NetworkConnectionDto, "lnc"))
VANTREL_TYPE(SignInResultDto2, Object, "Assets.Core.Model.Login.SignInResultDto2",
    FIELD(SignInResult, "l"),
    FIELD(StaticData, "s"))
VANTREL_TYPE(UpdateSocialDataInput, Object, "Assets.Core.Model.Login.UpdateSocialDataCmd.Input",
    FIELD(SocialData, "s"))

SignInDto::SignInDto() noexcept = default;
SignInDto::~SignInDto() = default;
SignInResultDto2::SignInResultDto2() noexcept = default;
SignInResultDto2::~SignInResultDto2() = default;
UpdateSocialDataInput::UpdateSocialDataInput() noexcept = default;
UpdateSocialDataInput::~UpdateSocialDataInput() = default;

namespace {

constinit Logger Log("SignInCmd");

Ref<SignInDto> MakeInput(const String& socialInviterId, SocialInvitationNetworkId network,
                         const List<String>& knownHashes) {
    auto& settings = AppModel::Settings();
    auto dto = New<SignInDto>();
    // Without a social user, these three fields keep their defaults and the sign-in goes on with
    // the data of the device.
    if (const auto user = settings.SocialUser()) {
        dto->UserSocialData = user->Data;
        dto->FriendSocialIds = user->FriendIds;
        dto->NetworkConnectionDto = user->NetworkConnectionDto;
    }
    dto->KnownStaticDataHashes = knownHashes;
    dto->InvitedByUserSocialId = socialInviterId;
    dto->SocialInvitationNetworkId = network;
    dto->BundleName = settings.AppBundleName;
    const auto device = settings.Device();
    // The identifier is used in two forms. For "ab12-cd34", ClientInfo gets "AB12-CD34" and
    // UrlParams gets "AID=AB12CD34". Without an identifier, UrlParams isn't set.
    String advertisingId;
    if (device && !String::IsNullOrEmpty(device->AdvertiserIdentifier)) {
        advertisingId = device->AdvertiserIdentifier.ToUpper();
        dto->UrlParams = "AID=" + advertisingId.Replace("-", "");
    }
    dto->ReferrerUrlParams = settings.InstallReferredUrl;
    dto->ClientInfo = New<ClientInfo>(device, advertisingId);
    // The clock is read only once, because the time between two reads would distort the
    // difference. If it is 12:00 UTC and 14:00 local time, the offset is 120 minutes. West of UTC
    // it is negative, such as -300 for 07:00.
    const auto now = System::Clock().UtcNow();
    dto->ClientTimezoneOffset = (now.ToLocalTime() - now).TotalMinutes();
    Log.InfoFormat("Tracking UrlParams {0}. ReferrerUrlParams {1}", dto->UrlParams.IsNull() ? "null" : dto->UrlParams,
                   dto->ReferrerUrlParams.IsNull() ? "null" : dto->ReferrerUrlParams);
    return dto;
}

}

SignInCmd::SignInCmd(const String& socialInviterId, vantrel::SocialInvitationNetworkId network,
                     const List<String>& knownHashes)
    : GameCmd("SignIn2", MakeInput(socialInviterId, network, knownHashes)) {}

// Takes over the input of the other command and doesn't call MakeInput() again. Settings that were
// replaced in the meantime therefore don't reach this request.
SignInCmd::SignInCmd(const SignInCmd& cmd, const String& address) : GameCmd("SignIn2", cmd.Request()->Dto) {
    SetAddress(address);
}

void SignInCmd::Execute() {
    // The address may carry values in its query, so they are hidden before it is logged.
    Log.InfoFormat("SignIn to {0}", HideQueryValues(Request()->Url()));
    GameCmd::Execute();
}

UpdateSocialDataCmd::UpdateSocialDataCmd(const Ref<UserSocialData>& socialData)
    : GameCmd("SetUserFullSocialData", [&] {
          // The base class needs the finished input in its constructor, so a lambda builds it and
          // is called at once.
          auto input = New<UpdateSocialDataInput>();
          input->SocialData = socialData;
          return input;
      }()) {}

GetTouchCmd::GetTouchCmd(const List<String>& userSocialIds, const String& segmentServerAddress)
    : GameCmd("GetTouch", userSocialIds) {
    // The base constructor has already run here, but the exception still prevents the command from
    // being created. Only a null list is refused; an empty one passes.
    if (userSocialIds.IsNull() || String::IsNullOrEmpty(segmentServerAddress))
        throw NullReferenceException("You must specify both userSocialIds and segmentServerAddress.");
    SetAddress(segmentServerAddress);
}

}
