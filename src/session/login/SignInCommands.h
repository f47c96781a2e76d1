#pragma once

#include <optional>

#include "base/DateTime.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "model/messages/UserGetNotesCmd.h"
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
    double ClientTimezoneOffset = 0;  // minutes from universal time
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
    /// Absent when the server goes by one of the hashes that it was sent.
    Ref<vantrel::StaticData> StaticData;

    SignInResultDto2() noexcept;
    ~SignInResultDto2() override;
};

/// Enters the game: tells who the player is and how he came, and gets all that a session starts from.
class SignInCmd : public GameCmd<SignInCmd, SignInDto, SignInResultDto2> {
public:
    SignInCmd(const String& socialInviterId, SocialInvitationNetworkId network, const List<String>& knownHashes);
    /// The same once more, at the address that the server named.
    SignInCmd(const SignInCmd& cmd, const String& address);

    void Execute() override;
};

class PostSignInOutput : public Object {
    VANTREL_OBJECT(PostSignInOutput)
    Ref<MapNotes> RadarResult;
    Ref<UserRatingsOutput> RatingResult;
    Dictionary<RatingType, List<Ref<const UserPrize>>> RatingPrizes;

    PostSignInOutput() noexcept;
    ~PostSignInOutput() override;
};
/// Gets what the game can do without at first.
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

/// Whatever the authentication service wants the game server to be told.
class CallGameServerCmd : public GameCmd<CallGameServerCmd, String, Void> {
public:
    CallGameServerCmd(const String& method, const String& data) : GameCmd(method, data) {}
};

/// Tells a segment that the player is there.
class TouchCmd : public GameCmd<TouchCmd, Void, Void> {
public:
    explicit TouchCmd(const String& segmentServerAddress) : GameCmd("Touch") { SetAddress(segmentServerAddress); }
};

/// When one of these accounts was there last.
class GetTouchCmd : public GameCmd<GetTouchCmd, List<String>, std::optional<DateTime>> {
public:
    GetTouchCmd(const List<String>& userSocialIds, const String& segmentServerAddress);
};

/// Where an account plays, as its note tells.
class GetUserActualServerCmd : public GameCmd<GetUserActualServerCmd, UserGetNotesInput, UserGetNotesOutput> {
public:
    GetUserActualServerCmd(const String& userSocialId, const String& segmentServerAddress);
};

/// What the player has to agree to.
VANTREL_ENUM(UserAgreement, int32_t, ProcessingPersonalDataEu = 1)

class AcceptUserAgreementInput : public Object {
    VANTREL_OBJECT(AcceptUserAgreementInput)
    List<UserAgreement> UserAgreements;
};
class AcceptUserAgreementOutput : public Object {
    VANTREL_OBJECT(AcceptUserAgreementOutput)
    String Token;
};
/// The player agrees. What the server gives for it goes into the settings, and from there into each request.
class AcceptUserAgreementCmd
    : public GameCmd<AcceptUserAgreementCmd, AcceptUserAgreementInput, AcceptUserAgreementOutput> {
public:
    explicit AcceptUserAgreementCmd(const List<UserAgreement>& agreements);

protected:
    void OnOk(const Ref<AcceptUserAgreementOutput>& output) override;
};

}
