#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class UserReadGuard;
enum class WisdomSkillBonusType : int32_t;

/// States of a wisdom skill. The player has chosen an `Active` skill and can choose a `Researched` one. The player
/// hasn't reached the level of the others. `NotResearched` skills belong to the next level, `Locked` ones to later
/// levels.
VANTREL_ENUM(WisdomState, int32_t, Locked = 0, NotResearched = 1, Researched = 2, Active = 3)

/// Helper functions for wisdom skills. The player can choose one skill from each level. The levels must be chosen in
/// order.
class WisdomHelper {
public:
    /// Returns true if the player can choose a skill from a reached level.
    static bool HasNewWisdomSkill(const UserReadGuard& user);
    static WisdomState GetWisdomState(const UserReadGuard& user, int32_t skillId);
    /// Returns true if the player must first choose a skill from a lower level.
    static bool GetIfPrevWisdomNeeded(const UserReadGuard& user, int32_t skillId);
    /// Returns the level that the player has reached with wisdom points.
    static int32_t GetUserWisdomLevel(const UserReadGuard& user);
    /// Returns true if the price of wisdom can be reduced. The discount doesn't apply at the first and at the last
    /// wisdom level.
    static bool HasDiscount(const UserReadGuard& user);
    /// Returns all levels that have skills, in ascending order.
    static List<int32_t> GetLevelsWithSkills();
    static String GetWisdomBonusName(WisdomSkillBonusType type);
    /// Returns 0 if the player hasn't chosen any skill yet.
    static int32_t GetLastActiveWisdomLevel(const UserReadGuard& user);
    /// Returns true if the player can still choose from the skills that this player level unlocks. Returns false if the
    /// player has already bought a skill of this or a higher level.
    static bool CanBeShownInLevelUp(const UserReadGuard& user, int32_t userLevel);
};

}
