#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_ENUM(DefensiveBuildingType, int32_t, Wall = 1, Gate = 2, Turret = 3, MissileTurret = 4, Detector = 5, Tower = 6)

class DefensiveBuildingInfo : public Object {
    VANTREL_OBJECT(DefensiveBuildingInfo)
    DefensiveBuildingType Type{};
    int32_t Level = 0;
};

class StaticDefensiveInformation : public Object {
    VANTREL_OBJECT(StaticDefensiveInformation)
    int32_t DefensiveObjectHighLevel = 0;
    int32_t HighLevelDefensiveObjectXP = 0;
    Dictionary<int32_t, Ref<const DefensiveBuildingInfo>> DefensiveObjectIdToTypeAndLevel;

    /// Each level of a defensive building has its own type id. For example, a wall of level 2 has another type than a
    /// wall of level 1. Returns true if `typeId` is a defensive building of this level or of a lower one.
    bool IsDefensiveObjectLevelEqualOrLess(int32_t typeId, int32_t level) const;
};

}
