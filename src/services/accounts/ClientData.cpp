#include "services/accounts/ClientData.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "services/accounts/DeviceAuthState.h"

namespace vantrel {

VANTREL_TYPE(AuthServerUserCredentials, Object,
    FIELD(SocialId, "i"),
    FIELD(Email, "e"),
    FIELD(Password, "p"),
    FIELD(AuthSecurityKey, "a"),
    FIELD(ClusterId, "s"))

VANTREL_TYPE(ClientData, Object,
    FIELD(Accounts, "a"),
    FIELD(LastSuccessfulLogins, "l"),
    FIELD(ClientGuid, "g"))

String AuthServerUserCredentials::ToString() const { return Format("{0} {1} {2}", SocialId, Email, ClusterId); }

}
