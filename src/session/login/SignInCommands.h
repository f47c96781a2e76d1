#pragma once

#include "model/messages/SocialInvitationNetworkId.h"
#include "model/settings/SignInResultDto.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class ClientInfo;
class MapNotes;
class NetworkConnectionDto;
class StaticData;
class UserPrize;
class UserRatingsOutput;
class UserSocialData;
enum class RatingType : int64_t;

class SignInDto : public Object {
    VANTREL_OBJECT(SignInDto)
    Ref<vantrel::UserSocialData> UserSocialData;
    List<String> FriendSocialIds;
    String InvitedByUserSocialId;
    vantrel::SocialInvitationNetworkId SocialInvitationNetworkId = vantrel::SocialInvitationNetworkId::Unknown;
    String UrlParams;
    String ReferrerUrlParams;
    double ClientTimezoneOffset = 0;  // difference to UTC in minutes
    List<String> KnownStaticDataHashes;
    String BundleName;
    Ref<vantrel::ClientInfo> ClientInfo;
    Ref<vantrel::NetworkConnectionDto> NetworkConnectionDto;

    SignInDto() noexcept;
    ~SignInDto() override;
};

class SignInResultDto2 : public Object {
    VANTREL_OBJECT(SignInResultDto2)
    Ref<SignInResultDto> SignInResult;
    /// Null if the client already has the configuration. The server recognises this by the hashes in the request.
    Ref<vantrel::StaticData> StaticData;

    SignInResultDto2() noexcept;
    ~SignInResultDto2() override;
};

/// Signs in to the game server. The request describes the player, the device and the invitation. The response contains
/// all data for the start of the session.
class SignInCmd : public GameCmd<SignInCmd, SignInDto, SignInResultDto2> {
public:
    SignInCmd(const String& socialInviterId, SocialInvitationNetworkId network, const List<String>& knownHashes);
    /// Repeats the sign-in `cmd` on another server, because that server manages the player. `address` is its URL.
    SignInCmd(const SignInCmd& cmd, const String& address);

    void Execute() override;

protected:
    Ref<HttpResponse> NewResponse() const override;
};

class PostSignInOutput : public Object {
    VANTREL_OBJECT(PostSignInOutput)
    Ref<MapNotes> RadarResult;
    Ref<UserRatingsOutput> RatingResult;
    Dictionary<RatingType, List<Ref<const UserPrize>>> RatingPrizes;

    PostSignInOutput() noexcept;
    ~PostSignInOutput() override;
};
/// Loads data that isn't needed for the start of the game, such as the player's ratings. Send this after the sign-in.
class PostSignInCmd : public GameCmd<PostSignInCmd, Void, PostSignInOutput> {
public:
    PostSignInCmd() : GameCmd("PostSignIn") {}

protected:
    void OnOk(const Ref<PostSignInOutput>& output) override;
};

class UpdateSocialDataInput : public Object {
    VANTREL_OBJECT(UpdateSocialDataInput)
    Ref<UserSocialData> SocialData;

    UpdateSocialDataInput() noexcept;
    ~UpdateSocialDataInput() override;
};
class UpdateSocialDataCmd : public GameCmd<UpdateSocialDataCmd, UpdateSocialDataInput, Void> {
public:
    explicit UpdateSocialDataCmd(const Ref<UserSocialData>& socialData);
};

/// Calls a method of the game server. The authentication service chooses the method and its input `data`, which the
/// client doesn't know.
class CallGameServerCmd : public GameCmd<CallGameServerCmd, String, Void> {
public:
    CallGameServerCmd(const String& method, const String& data) : GameCmd(method, data) {}
};

/// The agreements that the player must accept.
VANTREL_ENUM(UserAgreement, int32_t, ProcessingPersonalDataEu = 1)

class AcceptUserAgreementInput : public Object {
    VANTREL_OBJECT(AcceptUserAgreementInput)
    List<UserAgreement> UserAgreements;
};
class AcceptUserAgreementOutput : public Object {
    VANTREL_OBJECT(AcceptUserAgreementOutput)
    String Token;
};
/// Reports that the player has accepted the agreements. The server returns a token, which is stored in the settings.
/// Each later request contains this token, to prove that the player has accepted.
class AcceptUserAgreementCmd
    : public GameCmd<AcceptUserAgreementCmd, AcceptUserAgreementInput, AcceptUserAgreementOutput> {
public:
    explicit AcceptUserAgreementCmd(const List<UserAgreement>& agreements);

protected:
    void OnOk(const Ref<AcceptUserAgreementOutput>& output) override;
};

}
