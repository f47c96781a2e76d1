#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"
#include "model/messages/SocialInvitationNetworkId.h"

namespace vantrel {

class NetworkConnectionDto;
class UserSocialData;
class ViberSentInvitationData;

class InviterData : public Object {
    VANTREL_OBJECT(InviterData)
    int64_t InviterSocialId = 0;
    vantrel::SocialInvitationNetworkId SocialInvitationNetworkId = vantrel::SocialInvitationNetworkId::Unknown;
};

class MobileUserDetails : public Object {
    VANTREL_OBJECT(MobileUserDetails)
    List<Ref<ViberSentInvitationData>> SentViberInvitations;
};

class AuthenticateExtResultSuccessDto : public Object {
    VANTREL_OBJECT(AuthenticateExtResultSuccessDto)
    Ref<UserSocialData> SocialData;
    // Secrets of the session. Never log them.
    String GameAuthKey;
    String GameAuthSeed;
    Ref<InviterData> Inviter;
    bool UseSecureConnection = false;
    /// True if players of different platforms have separate servers.
    bool DivisionByPlatformEnabled = false;
    Ref<vantrel::NetworkConnectionDto> NetworkConnectionDto;
    Ref<MobileUserDetails> Details;

    AuthenticateExtResultSuccessDto();
    ~AuthenticateExtResultSuccessDto() override;
};

/// Returned if the player must enter a password before the login can continue. `Email` is the address of the account.
class AuthenticateExtResultHintDto : public Object {
    VANTREL_OBJECT(AuthenticateExtResultHintDto)
    String Email;
};

/// The result of the authentication. Exactly one of the fields is set: `Success` if the player is logged in, or `Hint`
/// if the player must enter a password first.
class AuthenticateOutput : public Object {
    VANTREL_OBJECT(AuthenticateOutput)
    Ref<AuthenticateExtResultSuccessDto> Success;
    Ref<AuthenticateExtResultHintDto> Hint;
};

}
