/*
 * Registers the fields of FortificationBuilding by name alone, without short keys.
 */
#include "model/config/FortificationBuilding.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(FortificationBuilding, Object,
    FIELD(TypeId),
    FIELD(X),
    FIELD(Y),
    FIELD(IsMirrored),
    FIELD(SlotId))

}
