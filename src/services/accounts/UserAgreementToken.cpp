/*
 * Registers the agreement token's fields without giving them short keys.
 */
#include "services/accounts/UserAgreementToken.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserAgreementToken, Object,
    FIELD(Token),
    FIELD(ClusterId),
    FIELD(UserId))

}
