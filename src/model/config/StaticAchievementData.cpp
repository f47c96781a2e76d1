/*
 * Registers the achievement configuration and answers two questions about it: which achievement
 * has a given id, and how large the robbery bonus was before a given level. The second answer
 * builds on the first.
 */
#include "model/config/StaticAchievementData.h"

#include <algorithm>

#include "base/Register.h"
#include "model/quests/AchievementType.h"

namespace vantrel {

VANTREL_TYPE(StaticAchievementData, Object,
    FIELD(AchievementPrizes, "ap"),
    FIELD(AchievementTypes, "at"))

Ref<const AchievementType> StaticAchievementData::GetAchievementType(int32_t typeId) const {
    // Scans the whole list, so the ids are expected to be unique. The cast is needed because
    // `TypeId` is an enum.
    return AchievementTypes.SingleOrDefault(
        [typeId](const auto& type) { return static_cast<int32_t>(type->TypeId) == typeId; });
}

int32_t StaticAchievementData::GetMaxRobberyBonusBeforeLevel(int32_t level) const {
    const auto friends = GetAchievementType(static_cast<int32_t>(AchievementTypeId::FriendsRegistered));
    // For level 3, `Take(2)` keeps levels 1 and 2, which assumes that the list is sorted by level
    // from 1. Level 1 or lower has nothing before it and gives null.
    const auto before = friends && level > 1 ? friends->LevelInfos.Take(level - 1) : nullptr;
    // The emptiness check comes first because `Max` needs at least one element. Counters of 2 and
    // 5 give 5, and the outer `std::max` turns a negative result into 0.
    return before.IsNullOrEmpty() ? 0 : std::max(before.Max(&AchievementTypeLevelInfo::RobberyCounter), 0);
}

}
