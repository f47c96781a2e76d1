/*
 * Registers the serialized fields of the social network link under their short keys.
 */
#include "session/login/NetworkConnectionDto.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(NetworkConnectionDto, Object,
    FIELD(AppId, "a"),
    FIELD(From, "f"),
    FIELD(RunOverSocialUserId, "o"),
    FIELD(NetworkId, "n"),
    FIELD(FacebookId, "k"))

}
