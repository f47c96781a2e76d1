#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"
#include "model/messages/SocialInvitationNetworkId.h"

namespace vantrel {

class NetworkConnectionDto;
class UserSocialData;
class ViberSentInvitaionData;

class InviterData : public Object {
    VANTREL_OBJECT(InviterData)
    int64_t InviterSocialId = 0;
    vantrel::SocialInvitationNetworkId SocialInvitationNetworkId = vantrel::SocialInvitationNetworkId::Unknown;
};

class MobileUserDetails : public Object {
    VANTREL_OBJECT(MobileUserDetails)
    List<Ref<ViberSentInvitaionData>> SentViberIntivations;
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

/// The e-mail account with which the player must log in.
class AuthenticateExtResultHintDto : public Object {
    VANTREL_OBJECT(AuthenticateExtResultHintDto)
    String Email;
};

/// The result of the authentication. Exactly one of the fields is set.
class AuthenticateOutput : public Object {
    VANTREL_OBJECT(AuthenticateOutput)
    Ref<AuthenticateExtResultSuccessDto> Success;
    Ref<AuthenticateExtResultHintDto> Hint;
};

}
