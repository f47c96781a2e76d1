#include "screens/profile/SkillsHelper.h"

#include <algorithm>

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
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"

namespace vantrel {

static int32_t LevelOf(const Ref<Skill>& skill) { return skill ? skill->Level() : 0; }

static bool CheckRequired(const UserReadGuard& user, const RequiredSkill& required) {
    return LevelOf(user.Skills().Get(required.SkillTypeId)) >= required.RequiredLevel;
}

bool SkillsHelper::IsAvailable(const UserReadGuard& user, const SkillType& type, const Ref<Skill>& skill) {
    if (LevelOf(skill) >= type.LevelsCount()) return false;
    return LevelOf(skill) > 0 || type.RequiredSkills.IsNullOrEmpty() ||
           type.RequiredSkills.All([&](const auto& required) { return CheckRequired(user, *required); });
}

static double ValueAt(const SkillType& type, int32_t level) {
    const auto info = type.GetLevelInfo(level);
    return info ? RoundHalfToEven(info->EffectValue, 3) : 0;
}

/// A skill may have no effect at its lowest levels. Returns the first level with an effect, or 0 if there is none.
static int32_t FirstUsefulLevel(const SkillType& type) {
    for (int32_t level = 1; level <= type.LevelsCount(); ++level)
        if (ValueAt(type, level) > 0) return level;
    return 0;
}

/// Returns the text for one of the two skills for which IncreasesNumber() is true. One skill lets the player hold more
/// deposits at once, and `ofOccupied` is the key of its text. The other one gives more plunder attempts per day, and
/// `ofRaids` is the key of its text. `args` are the numbers in the text.
static String TextOfNumber(const SkillType& type, const char* ofOccupied, const char* ofRaids, auto... args) {
    const bool isOccupied = type.EffectTypeId == SkillEffectTypeId::OccupiedLocationsLimit;
    return Localized(Format("popup-skillInfo-{0}", isOccupied ? ofOccupied : ofRaids), args...);
}

/// Returns true if the skill increases a number, for example "+2 plunder attempts a day". Other skills have a text such
/// as "troops march 5% faster".
static bool IncreasesNumber(const SkillType& type) {
    return type.EffectTypeId == SkillEffectTypeId::OccupiedLocationsLimit ||
           type.EffectTypeId == SkillEffectTypeId::AdditionalRobberyCount;
}

/// Returns a text like "troops march 5% faster", or "" if the level has no effect.
static String TextOfBonus(const SkillType& type, int32_t level) {
    const double value = ValueAt(type, level);
    if (value == 0 || type.EffectTypeId == SkillEffectTypeId::None) return "";
    return Localized(Format("popup-skillInfo-bonus-{0}", static_cast<int32_t>(type.EffectTypeId)), value);
}

/// Returns the bonus with a caption, for example "Current: troops march 5% faster". Skills that decrease something,
/// such as the training time, use `decreasingCaption` instead of `caption`. Returns "" if `bonus` is "".
static String AddCaption(const SkillType& type, const String& bonus, const char* caption,
                         const char* decreasingCaption) {
    using enum SkillEffectTypeId;
    if (bonus == "") return "";
    const bool isDecreasing = type.EffectTypeId == TroopsTrainingSpeed ||
                              type.EffectTypeId == TroopsResourcesConsumption || type.EffectTypeId == MutationCost;
    const auto key = Format("popup-skillInfo-{0}", isDecreasing ? decreasingCaption : caption);
    return Format("{0} {1}", Localized(key), bonus);
}

/// Returns the text of the skill's bonus at this level. `isShort` leaves out the caption. Skills that increase a number
/// have no short text, so the result is "" for them.
String SkillsHelper::GetCurrentBonusText(const SkillType& type, int32_t level, bool isShort) {
    if (!IncreasesNumber(type)) {
        const auto bonus = TextOfBonus(type, level);
        return isShort ? bonus : AddCaption(type, bonus, "currentBonus", "currentDecreasingBonus");
    }
    const double value = ValueAt(type, level);
    if (value == 0 || isShort) return "";
    return TextOfNumber(type, "occupiedLocationLimit-currentBonus-additionalLocations",
                       "robbery-currentBonus-additionalRobbery", value);
}

/// Returns the bonus of the next level, for example "Next level: troops march 5% faster", or "" at the last level.
/// `isShort` leaves out the caption, as in GetCurrentBonusText().
String SkillsHelper::GetNextLevelBonusText(const SkillType& type, int32_t level, bool isShort) {
    if (level >= type.LevelsCount()) return "";
    if (!IncreasesNumber(type)) {
        const bool isFirst = level < 1;
        const auto bonus = TextOfBonus(type, isFirst ? 1 : level + 1);
        if (isShort) return bonus;
        return isFirst ? AddCaption(type, bonus, "firstBonus", "firstDecreasingBonus")
                       : AddCaption(type, bonus, "nextBonus", "nextDecreasingBonus");
    }
    if (isShort) return "";
    // If the next level has no effect yet, show the first level that has one.
    const int32_t nextUsefulLevel = std::max(level + 1, FirstUsefulLevel(type));
    return TextOfNumber(type, "occupiedLocationLimit-afterUpgradingToLevel-additionalLocations",
                       "robbery-afterUpgradingToLevel-additionalRobbery", nextUsefulLevel,
                       ValueAt(type, nextUsefulLevel));
}

String SkillsHelper::GetAdditionalDescription(const SkillType& type, int32_t level) {
    const bool hasMore = type.EffectTypeId == SkillEffectTypeId::AdditionalRobberyCount && ValueAt(type, level) > 0;
    return hasMore ? Localized("popup-skillInfoPopup-additionalRobberyCount-additionalDescription") : "";
}

String SkillsHelper::GetUpgradeTime(const Ref<Skill>& skill, const SkillType& type) {
    const auto next = type.GetLevelInfo(LevelOf(skill) + 1);
    if (!next) return "";
    const bool isRunning = skill && skill->ConstructionInfo && skill->ConstructionInfo->IsInProgress();
    const auto remainingTime = isRunning ? skill->ConstructionInfo->LeftTime() : std::nullopt;
    return FormatHelper::GetDateTimeString(
        remainingTime ? *remainingTime : TimeSpan::FromSeconds(static_cast<double>(next->ImprovementSeconds)),
        DateFormatModes::Short);
}

String SkillsHelper::GetRequiredText(const UserReadGuard& user, const SkillType& type) {
    String text = "";
    if (!type.RequiredSkills) return text;
    const auto data = StaticData::Current()->SkillData;
    for (const auto& required : type.RequiredSkills) {
        const auto other = data->GetSkillType(required->SkillTypeId);
        if (CheckRequired(user, *required) || !other) continue;
        const auto one = Format("{0} {1}", LocalizedText::TextOf(other->Name),
                                Localized("popup-skillInfo-shortLevel", required->RequiredLevel));
        text = text == "" ? one : text + ", " + one;
    }
    return text;
}

}
