#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class Skill;
class SkillType;
class UserReadGuard;

/// Helper functions for texts about the commander's skills.
class SkillsHelper {
public:
    /// Returns true if the player can learn the next level. `skill` is null if the player hasn't learned the skill yet.
    static bool IsAvailable(const UserReadGuard& user, const SkillType& type, const Ref<Skill>& skill);
    // GetCurrentBonusText() and GetNextLevelBonusText() return the bonus of the current or the next level, for example
    // "Current: troops march 5% faster". The result is "" if there is no bonus. If `isShort` is true, the text has no
    // caption such as "Current:".
    static String GetCurrentBonusText(const SkillType& type, int32_t level, bool isShort);
    static String GetNextLevelBonusText(const SkillType& type, int32_t level, bool isShort);
    /// Returns a second text that explains the bonus. Only the skill for more plunder attempts has one: it says that
    /// the player gets these attempts every day. Returns "" for other skills.
    static String GetAdditionalDescription(const SkillType& type, int32_t level);
    /// Returns the remaining time of the running upgrade, or the duration of the next one. Returns "" at the highest
    /// level.
    static String GetUpgradeTime(const Ref<Skill>& skill, const SkillType& type);
    /// Returns the missing requirements, for example "Drill level 3, ...".
    static String GetRequiredText(const UserReadGuard& user, const SkillType& type);
};

}
