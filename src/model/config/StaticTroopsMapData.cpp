/*
 * Registers the troop type tables with a short key for each field.
 */
#include "model/config/StaticTroopsMapData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(StaticTroopsMapData, Object,
    FIELD(ToRegular, "r"),
    FIELD(ToGold, "g"),
    FIELD(ToMutant, "m"),
    FIELD(Robots, "b"))

}
