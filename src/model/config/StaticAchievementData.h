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
    /// The achievement for registered friends allows extra robberies. Returns the highest number that its levels below
    /// `level` allow.
    int32_t GetMaxRobberyBonusBeforeLevel(int32_t level) const;
};

}
