#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class UserReadGuard;
enum class WisdomSkillBonusType : int32_t;

/// Of a bonus that wisdom brings: too far away, next, to be chosen, chosen.
VANTREL_ENUM(WisdomState, int32_t, Locked = 0, NotResearched = 1, Researched = 2, Active = 3)

/// The rules of wisdom. Of each level that the player reaches he chooses a skill, level by level.
class WisdomHelper {
public:
    /// He has reached a level from which he has chosen nothing.
    static bool HasNewWisdomSkill(const UserReadGuard& user);
    static WisdomState GetWisdomState(const UserReadGuard& user, int32_t skillId);
    /// Something from a level below has to be chosen first.
    static bool GetIfPrevWisdomNeeded(const UserReadGuard& user, int32_t skillId);
    /// By the player's points.
    static int32_t GetUserWisdomLevel(const UserReadGuard& user);
    /// Neither the first one nor the last.
    static bool IsBetweenLevels(const UserReadGuard& user);
    /// All that have skills, in their order.
    static List<int32_t> GetLevelsWithSkills();
    static String GetWisdomBonusName(WisdomSkillBonusType type);
    /// 0 when nothing was chosen yet.
    static int32_t GetLastActiveWisdomLevel(const UserReadGuard& user);
    /// Whether the skills that come with that level of the player are new to him: he may have bought them before.
    static bool CanBeShownInLevelUp(const UserReadGuard& user, int32_t userLevel);
};

}
