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
    /// The achievement for friends who join the game lets the player rob other players more often. Each level of the
    /// achievement has its own number of extra robberies. Returns the highest number of all levels below `level`, or 0
    /// if there is none.
    int32_t GetMaxRobberyBonusBeforeLevel(int32_t level) const;
};

}
