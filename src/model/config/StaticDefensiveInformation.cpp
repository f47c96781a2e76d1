/*
 * Registers two configuration types and tells whether a defensive object is of at most a given
 * level.
 */
#include "model/config/StaticDefensiveInformation.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(DefensiveBuildingInfo, Object,
    FIELD(Type, "t"),
    FIELD(Level, "l"))

VANTREL_TYPE(StaticDefensiveInformation, Object,
    FIELD(DefensiveObjectHighLevel, "dh"),
    FIELD(HighLevelDefensiveObjectXP, "de"),
    FIELD(DefensiveObjectIdToTypeAndLevel, "dt"))

bool StaticDefensiveInformation::IsDefensiveObjectLevelEqualOrLess(int32_t typeId, int32_t level) const {
    const auto* info = DefensiveObjectIdToTypeAndLevel ? DefensiveObjectIdToTypeAndLevel.Find(typeId) : nullptr;
    // An entry of level 2 passes for level 2 or 3 but not 1. Unknown ids give false.
    return info && level >= (*info)->Level;
}

}
