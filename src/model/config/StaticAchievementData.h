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
    /// Returns the highest number of extra robberies that an achievement level below `level` allows. The player reaches
    /// these levels with registered friends.
    int32_t GetMaxRobberyBonusBeforeLevel(int32_t level) const;
};

}
