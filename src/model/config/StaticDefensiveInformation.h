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

    /// Each level of a defensive building is a type of its own. Returns true if the type `typeId` belongs to `level` or
    /// to a lower level. Returns false if it isn't a defensive building.
    bool IsDefensiveObjectLevelEqualOrLess(int32_t typeId, int32_t level) const;
};

}
