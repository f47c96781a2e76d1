#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AchievementType;

class StaticAchievementData : public Object {
    VANTREL_OBJECT(StaticAchievementData)
    List<int32_t> AchievementPrizes;
    List<Ref<const AchievementType>> AchievementTypes;

    Ref<const AchievementType> GetAchievementType(int32_t typeId) const;
    /// Players get an achievement if friends join the game. Each of its levels allows a number of extra robberies.
    /// Returns the highest of these numbers among the levels below `level`, or 0 if there is none.
    int32_t GetMaxRobberyBonusBeforeLevel(int32_t level) const;
};

}
