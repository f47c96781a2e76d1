/*
 * Ties the teleportation times and map state to their keys.
 */
#include "model/map/UserMapData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserMapData, Object,
    FIELD(LastTeleportationTime, "l"),
    FIELD(LastRandomTeleportationTime, "r"),
    FIELD(V2State, "s"))

}
