#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class UserReadGuard;
enum class WisdomSkillBonusType : int32_t;

/// `Active`: the player has chosen this skill. `Researched`: the player has reached the skill's level and can choose
/// the skill. `NotResearched`: the skill belongs to the next level. `Locked`: it belongs to a later level.
VANTREL_ENUM(WisdomState, int32_t, Locked = 0, NotResearched = 1, Researched = 2, Active = 3)

/// Helper functions for wisdom skills. The player can choose one skill of each level, starting with the lowest level.
class WisdomHelper {
public:
    /// Returns true if the player has reached a level but hasn't chosen a skill of this level.
    static bool HasNewWisdomSkill(const UserReadGuard& user);
    static WisdomState GetWisdomState(const UserReadGuard& user, int32_t skillId);
    /// Returns true if the player must first choose a skill from a lower level.
    static bool GetIfPrevWisdomNeeded(const UserReadGuard& user, int32_t skillId);
    /// Returns the level that the player has reached with wisdom points.
    static int32_t GetUserWisdomLevel(const UserReadGuard& user);
    /// Returns true if a discount for wisdom skills can apply to this player. There is no discount at the first and at
    /// the last wisdom level.
    static bool HasDiscount(const UserReadGuard& user);
    /// Returns all levels that have skills, in ascending order.
    static List<int32_t> GetLevelsWithSkills();
    static String GetWisdomBonusName(WisdomSkillBonusType type);
    /// Returns the highest level from which the player has a skill, or 0 if the player has no skill.
    static int32_t GetLastActiveWisdomLevel(const UserReadGuard& user);
    /// Returns true if the popup about a new player level should offer the wisdom skills of this level. Returns false
    /// if the player already has a skill of this or a higher level.
    static bool CanBeShownInLevelUp(const UserReadGuard& user, int32_t userLevel);
};

}
