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

/// Helper functions for wisdom skills. Players collect wisdom points to reach wisdom levels. Each level offers one or
/// more skills, and the player can choose one of them for free.
class WisdomHelper {
public:
    /// Returns true if the player has reached a wisdom level, but hasn't chosen a skill of this level yet.
    static bool HasNewWisdomSkill(const UserReadGuard& user);
    static WisdomState GetWisdomState(const UserReadGuard& user, int32_t skillId);
    /// Returns true if the player can't choose this skill yet, because a skill of the previous level must be chosen
    /// first.
    static bool GetIfPrevWisdomNeeded(const UserReadGuard& user, int32_t skillId);
    /// Returns the highest wisdom level that the player's points are enough for. The player's real level can be higher,
    /// because buying a skill of the next level also gives this level.
    static int32_t GetUserWisdomLevel(const UserReadGuard& user);
    /// Returns true if the screen should advertise the discount on wisdom skills. Returns false at the first and at the
    /// last wisdom level, because the player can't buy a skill of the next level there.
    static bool HasDiscount(const UserReadGuard& user);
    /// Returns all wisdom levels that have skills, in ascending order.
    static List<int32_t> GetLevelsWithSkills();
    static String GetWisdomBonusName(WisdomSkillBonusType type);
    /// Returns the highest wisdom level from which the player has a skill, or 0 if the player has no skill.
    static int32_t GetLastActiveWisdomLevel(const UserReadGuard& user);
    /// A new player level can also give a new wisdom level. Returns true if the popup about the new player level
    /// `userLevel` should mention the wisdom skills. Returns false if the player already has a skill of this wisdom
    /// level.
    static bool CanBeShownInLevelUp(const UserReadGuard& user, int32_t userLevel);
};

}
