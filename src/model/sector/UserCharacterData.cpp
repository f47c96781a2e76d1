/*
 * Registers the single field of the character data under a short key.
 */
#include "model/sector/UserCharacterData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserCharacterData, Object,
    FIELD(TypeId, "r"))

}
