/*
 * Builds the requests around the sign-in to the game server and stores what the later ones return.
 * The sign-in collects its input from the settings, the device and the caller's invitation as soon
 * as the command is constructed, not when it is executed. A sign-in on another server takes over
 * this input and changes only the address. The answers about ratings, radar locations and
 * agreements go into the app's shared model and settings, and parts that are missing from an
 * answer leave the stored data as it is.
 */
#include "session/login/SignInCommands.h"

#include "base/Register.h"
#include "base/text/Url.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/commands/WaitForUser.h"
#include "model/config/StaticData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapOutput.h"
#include "model/map/UserNote.h"
#include "model/player/UserPrize.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingOutput.h"
#include "model/sector/SectorWrapper.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserAgreementToken.h"
#include "services/accounts/UserSocialData.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "session/login/ClientInfo.h"
#include "session/login/NetworkConnectionDto.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(SignInDto, Object,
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
VANTREL_TYPE(SignInResultDto2, Object,
    FIELD(SignInResult, "l"),
    FIELD(StaticData, "s"))
VANTREL_TYPE(PostSignInOutput, Object,
    FIELD(RadarResult, "m"),
    FIELD(RatingResult, "r"),
    FIELD(RatingPrizes, "p"))
VANTREL_TYPE(UpdateSocialDataInput, Object,
    FIELD(SocialData, "s"))
VANTREL_TYPE(AcceptUserAgreementInput, Object,
    FIELD(UserAgreements, "a"))
VANTREL_TYPE(AcceptUserAgreementOutput, Object,
    FIELD(Token, "t"))

SignInDto::SignInDto() noexcept = default;
// The header only forward-declares some of the types that the members refer to. The constructors
// and destructors are therefore defined here, where the includes provide these types.
SignInDto::~SignInDto() = default;
SignInResultDto2::SignInResultDto2() noexcept = default;
SignInResultDto2::~SignInResultDto2() = default;
PostSignInOutput::PostSignInOutput() noexcept = default;
PostSignInOutput::~PostSignInOutput() = default;
UpdateSocialDataInput::UpdateSocialDataInput() noexcept = default;
UpdateSocialDataInput::~UpdateSocialDataInput() = default;

namespace {

constinit Logger Log("SignInCmd");

/// Creates the request of the sign-in. It describes the player, the device and the invitation that has brought the
/// player to the game. `knownHashes` names the versions of the game's configuration that the device already has.
Ref<SignInDto> MakeInput(const String& socialInviterId, SocialInvitationNetworkId network,
                         const List<String>& knownHashes) {
    auto& settings = AppModel::Settings();
    auto dto = New<SignInDto>();
    // Without a social user, these three fields keep their defaults, and the request carries no
    // social data, friends or linked network.
    if (const auto user = settings.SocialUser()) {
        dto->UserSocialData = user->Data;
        dto->FriendSocialIds = user->FriendIds;
        dto->NetworkConnectionDto = user->NetworkConnectionDto;
    }
    dto->KnownStaticDataHashes = knownHashes;
    dto->InvitedByUserSocialId = socialInviterId;
    dto->SocialInvitationNetworkId = network;
    dto->BundleName = settings.AppBundleName;
    // The id is used twice: without hyphens in `UrlParams`, so that "12-ab" becomes "AID=12ab",
    // and unchanged in `ClientInfo`.
    const auto advertisingId = DeviceManager::AdvertisingId();
    // If the device hasn't provided the advertising id yet, the login reports it later.
    if (!advertisingId.IsNull()) dto->UrlParams = "AID=" + advertisingId.Replace("-", "");
    dto->ReferrerUrlParams = settings.InstallReferredUrl;
    dto->ClientInfo = New<ClientInfo>(settings.Device(), advertisingId);
    // Both sides of the subtraction use the same instant, so the result is exactly the offset: 120
    // for UTC+2, -300 for UTC-5.
    const auto now = System::Clock().UtcNow();
    dto->ClientTimezoneOffset = (now.ToLocalTime() - now).TotalMinutes();
    Log.InfoFormat("Tracking UrlParams {0}. ReferrerUrlParams {1}", dto->UrlParams.IsNull() ? "null" : dto->UrlParams,
                   dto->ReferrerUrlParams.IsNull() ? "null" : dto->ReferrerUrlParams);
    return dto;
}

// SignInCmd creates this response in NewResponse(), so that the answer is marked as secret.
class SignInResponse : public GameResponseOf<SignInResultDto2> {
protected:
    bool IsSecret() const noexcept override { return true; }  // contains the key of the session
};

}

SignInCmd::SignInCmd(const String& socialInviterId, vantrel::SocialInvitationNetworkId network,
                     const List<String>& knownHashes)
    : GameCmd("SignIn2", MakeInput(socialInviterId, network, knownHashes)) {}

// Passes on the input of `cmd` instead of calling MakeInput() again. The other server thus gets
// the same hashes and invitation as the first one.
SignInCmd::SignInCmd(const SignInCmd& cmd, const String& address) : GameCmd("SignIn2", cmd.Request()->Dto) {
    SetAddress(address);
}

void SignInCmd::Execute() {
    Log.InfoFormat("SignIn to {0}", HideQueryValues(Request()->Url()));
    GameCmd::Execute();
}

Ref<HttpResponse> SignInCmd::NewResponse() const { return New<SignInResponse>(); }

/// Stores the data that isn't needed for the start of the game: the player's ratings, the prizes for good ratings, and
/// the locations that the player's radar has found.
void PostSignInCmd::OnOk(const Ref<PostSignInOutput>& output) {
    // The answer can be empty, and each of its three parts can be missing independently of the
    // others.
    if (!output) return;
    auto user = WaitForUser();  // locks the player's data, so that it can be changed
    if (output->RatingResult) AppModel::Ratings().Update(user.Id(), *output->RatingResult);
    if (output->RatingPrizes)
        for (const auto& prizes : output->RatingPrizes) AppModel::Ratings().UpdatePrizes(prizes.Key, prizes.Value);
    // This return skips only the radar update. Code for other parts of the answer belongs above
    // it, or it won't run when the radar result is missing.
    if (!output->RadarResult) return;
    user.Locations().UpdateRadarLocations(user.Sector().GetRadarLevel(), *output->RadarResult);
}

// The lambda holds `socialData` by reference, so it must run before this constructor returns.
UpdateSocialDataCmd::UpdateSocialDataCmd(const Ref<UserSocialData>& socialData)
    : GameCmd("SetUserFullSocialData",
              vantrel::MakeInput<UpdateSocialDataInput>([&](auto& input) { input.SocialData = socialData; })) {}

// Wraps the list in an input object, because the base class needs the finished input in the
// initializer list.
static Ref<AcceptUserAgreementInput> OfAgreements(const List<UserAgreement>& agreements) {
    auto input = New<AcceptUserAgreementInput>();
    input->UserAgreements = agreements;
    return input;
}

AcceptUserAgreementCmd::AcceptUserAgreementCmd(const List<UserAgreement>& agreements)
    : GameCmd("UserAgreement.Accept", OfAgreements(agreements)) {}

// Stores the token together with the cluster and the user it belongs to. If the answer or the
// token is empty, the settings keep their previous token.
void AcceptUserAgreementCmd::OnOk(const Ref<AcceptUserAgreementOutput>& output) {
    if (!output || String::IsNullOrEmpty(output->Token)) return;
    auto token = New<UserAgreementToken>();
    token->Token = output->Token;
    // The cluster and the user are read when the answer arrives, not when the command is created.
    token->ClusterId = AppModel::Auth().GetCurrentClusterId();
    token->UserId = AppModel::Settings().GameServer()->Credentials()->UserSocialId;
    AppModel::Settings().SetUserAgreementToken(token);
}

}
