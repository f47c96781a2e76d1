/*
 * Holds the points and prizes configured for user levels, and combines the prizes when a player
 * passes several levels at once.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class UserPrize;

class StaticUserLevelData : public Object {
    VANTREL_OBJECT(StaticUserLevelData)
    List<int32_t> PointsForLevel;
    // The key is the level itself, not an index, so levels without a prize can simply be absent.
    Dictionary<int32_t, Ref<const UserPrize>> PrizesForLevel;
    int32_t TechnologyLearnedPoints = 0;
    int32_t TechnologyWithDrawingsLearnedPoints = 0;
    int32_t TechnologyUpgradePoints = 0;
    int32_t BuildingFunctionalPoints = 0;
    int32_t BuildingFunctionalUpgradePoints = 0;
    int32_t AutoSelectUnitsLevelRange = 0;

    /// Returns the rewards for all levels from `startLevel` to `endLevel` together.
    Ref<UserPrize> GetPrize(int32_t startLevel, int32_t endLevel) const;
};

}
