/*
 * Maps the result of a login to its JSON keys. AuthenticateOutput is the outer object, and it
 * holds either the data of the new session or the address for the password prompt.
 */
#include "session/login/AuthenticateOutput.h"

#include "base/Register.h"
#include "services/accounts/UserSocialData.h"
#include "session/login/NetworkConnectionDto.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

VANTREL_TYPE(InviterData, Object,
    FIELD(InviterSocialId, "i"),
    FIELD(SocialInvitationNetworkId, "s"))

VANTREL_TYPE(MobileUserDetails, Object,
    FIELD(SentViberInvitations, "v"))

VANTREL_TYPE(AuthenticateExtResultSuccessDto, Object,
    FIELD(SocialData, "sd"),
    FIELD(GameAuthKey, "a"),
    FIELD(GameAuthSeed, "s"),
    FIELD(Inviter, "i"),
    FIELD(UseSecureConnection, "sc"),
    FIELD(DivisionByPlatformEnabled, "tp"),
    FIELD(NetworkConnectionDto, "lcn"),
    FIELD(Details, "ud"))

VANTREL_TYPE(AuthenticateExtResultHintDto, Object,
    FIELD(Email, "e"))

VANTREL_TYPE(AuthenticateOutput, Object,
    FIELD(Success, "s"),
    FIELD(Hint, "h"))

AuthenticateExtResultSuccessDto::AuthenticateExtResultSuccessDto() = default;
// Defined here, where `UserSocialData` and `NetworkConnectionDto` are complete types. The header
// only declares them.
AuthenticateExtResultSuccessDto::~AuthenticateExtResultSuccessDto() = default;

}
