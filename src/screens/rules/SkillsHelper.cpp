/*
 * Answers what a skill screen asks about one skill: whether it can be improved, what it gives now
 * and at a later level, how long the improvement takes and which requirements are unmet. Levels
 * come from the player's skills, while effects, times and requirements come from the static skill
 * types. A skill the player doesn't have counts as level 0 throughout. An effect of 0 means that
 * there is nothing to show, and the bonus texts rely on this.
 */
#include "screens/rules/SkillsHelper.h"

#include "base/Number.h"
#include "base/TimeSpan.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSkillData.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserReadGuard.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"

namespace vantrel {

static int32_t LevelOf(const Ref<Skill>& skill) { return skill ? skill->Level() : 0; }

static bool CheckRequired(const UserReadGuard& user, const RequiredSkill& required) {
    return LevelOf(user.Skills().Get(required.SkillTypeId)) >= required.RequiredLevel;
}

bool SkillsHelper::IsAvailable(const UserReadGuard& user, const SkillType& type, const Ref<Skill>& skill) {
    if (LevelOf(skill) >= type.LevelsCount()) return false;
    // One fulfilled requirement is enough: with two required skills, reaching the level of either
    // makes this one available.
    return type.RequiredSkills.IsNullOrEmpty() ||
           type.RequiredSkills.Any([&](const auto& required) { return CheckRequired(user, *required); });
}

static double ValueAt(const SkillType& type, int32_t level) {
    const auto info = type.GetLevelInfo(level);
    // Rounding to three decimals happens before the callers compare with 0, so an effect of 0.0004
    // counts as none. A level without info also gives 0.
    return info ? RoundHalfToEven(info->EffectValue, 3) : 0;
}

/// Keys are named after what a skill changes: "popup-skillInfo-bonus-4".
static String TextOf(const SkillType& type, int32_t level) {
    const double value = ValueAt(type, level);
    if (value == 0) return "";
    return Localizer::Instance()->Localize(Format("popup-skillInfo-bonus-{0}", static_cast<int32_t>(type.EffectTypeId)), value);
}

String SkillsHelper::GetCurrentBonusText(const SkillType& type, int32_t level) { return TextOf(type, level); }

String SkillsHelper::GetNextLevelBonusText(const SkillType& type, int32_t level) {
    // Levels without an effect are skipped: if level 2 gives 0 and level 3 gives 5, a skill at
    // level 1 announces level 3.
    for (int32_t next = level + 1; next <= type.LevelsCount(); ++next)
        if (ValueAt(type, next) != 0)
            return Localizer::Instance()->Localize("popup-skillInfo-nextBonus", next, TextOf(type, next));
    return "";
}

String SkillsHelper::GetAdditionalDescription(const SkillType& type, int32_t level) {
    const bool hasMore = type.EffectTypeId == SkillEffectTypeId::AdditionalRobberyCount && ValueAt(type, level) > 0;
    return hasMore ? Localizer::Instance()->Localize("popup-skillInfoPopup-additionalRobberyCount-additionalDescription") : "";
}

String SkillsHelper::GetUpgradeTime(const Ref<Skill>& skill, const SkillType& type) {
    const auto next = type.GetLevelInfo(LevelOf(skill) + 1);
    // There is no time to show when the next level has no info.
    if (!next) return "";
    const bool isRunning = skill && skill->ConstructionInfo && skill->ConstructionInfo->IsInProgress();
    // A running improvement shows its remaining time. Without one, or if no remaining time is
    // known, the full time of the next level is shown.
    const auto left = isRunning ? skill->ConstructionInfo->LeftTime() : std::nullopt;
    return FormatHelper::GetDateTimeString(left ? *left : TimeSpan::FromSeconds(static_cast<double>(next->ImprovementSeconds)),
                                           DateFormatModes::Short);
}

String SkillsHelper::GetRequiredText(const UserReadGuard& user, const SkillType& type) {
    String text = "";
    if (!type.RequiredSkills) return text;
    const auto data = StaticData::Current()->SkillData;
    for (const auto& required : type.RequiredSkills) {
        const auto other = data->GetSkillType(required->SkillTypeId);
        // Leaves out requirements already met and those whose skill type isn't found. The others
        // are all listed, although one of them would be enough for `IsAvailable`.
        if (CheckRequired(user, *required) || !other) continue;
        const auto one = Format("{0} {1}", LocalizedText::TextOf(other->Name),
                                Localizer::Instance()->Localize("popup-skillInfo-shortLevel", required->RequiredLevel));
        text = text == "" ? one : text + ", " + one;
    }
    return text;
}

}
