#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class Skill;
class SkillType;
class UserReadGuard;

/// What screens say of the commander's skills. A skill that was never learned is null.
class SkillsHelper {
public:
    /// Its next level can be learned.
    static bool IsAvailable(const UserReadGuard& user, const SkillType& type, const Ref<Skill>& skill);
    /// What a level brings, as a sentence; "" for nothing. Some skills begin to help at a later one. Those of an
    /// echelon don't say when.
    static String GetCurrentBonusText(const SkillType& type, int32_t level, bool isEchelon);
    static String GetNextLevelBonusText(const SkillType& type, int32_t level, bool isEchelon);
    /// What else there is to say of it; "" for nothing.
    static String GetAdditionalDescription(const SkillType& type, int32_t level);
    /// Left of the upgrade that runs, or of the next one; "" at the last level.
    static String GetUpgradeTime(const Ref<Skill>& skill, const SkillType& type);
    /// What is missing for it: "Drill level 3, ..."
    static String GetRequiredText(const UserReadGuard& user, const SkillType& type);
};

}
