/*
 * Reads and changes the player's wisdom points, level and active skills, and turns the skills into
 * percent bonuses. The state lives in the game data and may be missing: the getters then return
 * defaults, while Edit() creates it. Which level a skill belongs to comes from the static
 * configuration, and the bonus queries share SumSkills(). AddPoints() enqueues `OnChanged` itself,
 * but AddSkill() and the removals don't.
 */
#include "model/heroes/WisdomWrapper.h"

#include <algorithm>

#include "base/Number.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_USER_PART(WisdomWrapper, WisdomSkillsData)

int32_t WisdomWrapper::Level() const {
    const auto& data = GameData().WisdomSkillsData;
    return data ? data->CurrentWisdomLevel : 1;
}

int64_t WisdomWrapper::Points() const {
    const auto& data = GameData().WisdomSkillsData;
    return data ? data->WisdomPoints : 0;
}

List<Ref<UserWisdomSkill>> WisdomWrapper::ActiveSkills() const {
    const auto& data = GameData().WisdomSkillsData;
    // RemoveSkill() and RemoveSkillWithLevel() edit the stored skills through this list, so it
    // must not become a copy. If nothing is stored, they work on a new empty list.
    return data && data->ActiveWisdomSkills ? data->ActiveWisdomSkills : List<Ref<UserWisdomSkill>>::New();
}

bool WisdomWrapper::IsSkillActive(int32_t id) const {
    return ActiveSkills().Any([&](const auto& skill) { return skill->Id == id; });
}

static bool Belongs(const UserWisdomSkill& skill, int32_t level) {
    const auto info = StaticData::Current()->WisdomSkillsData->GetLevel(level);
    return info && info->Skills && info->Skills.Any([&](const auto& each) { return each->Id == skill.Id; });
}

bool WisdomWrapper::IsSkillLevelActive(int32_t level) const {
    return ActiveSkills().Any([&](const auto& skill) { return Belongs(*skill, level); });
}

/// Returns the sum of `getValue` for the bonuses of each active skill. Returns 0 if wisdom skills are disabled.
template <class Value>
static double SumSkills(const Ref<UserWisdomSkillsData>& data, Value getValue) {
    if (!data || data->ActiveWisdomSkills.IsNullOrEmpty() || !Features()->WisdomSkills->Enabled) return 0;
    return data->ActiveWisdomSkills.Sum([&](const auto& skill) {
        const auto type = skill->Type();
        return type && type->ProvidedBonuses ? getValue(type->ProvidedBonuses) : 0;
    });
}

double WisdomWrapper::GetBonus(WisdomSkillBonusType bonusType) const {
    return SumSkills(GameData().WisdomSkillsData, [&](const auto& bonuses) {
        const auto bonus = bonuses.FirstOrDefault([&](const auto& each) { return each->Type == bonusType; });
        return bonus ? bonus->Percents : 0;
    });
}

// Unlike GetBonus(), counts every matching bonus of a skill: two bonuses of 5 and 3 percent with
// the same type give 8 here, but 5 there.
double WisdomWrapper::SumBonuses(std::initializer_list<WisdomSkillBonusType> types) const {
    return SumSkills(GameData().WisdomSkillsData, [&](const auto& bonuses) {
        return bonuses.Sum(
            [&](const auto& each) { return std::ranges::count(types, each->Type) ? each->Percents : 0; });
    });
}

double WisdomWrapper::GetGeneralDefenceBonus() const {
    return SumBonuses(
        {WisdomSkillBonusType::AllTroopsAttackAndDefenceBonus, WisdomSkillBonusType::AllTroopsDefenceBonus});
}

UserWisdomSkillsData& WisdomWrapper::Edit() {
    auto& data = GameData().WisdomSkillsData;
    if (!data) data = New<UserWisdomSkillsData>();
    if (!data->ActiveWisdomSkills) data->ActiveWisdomSkills = List<Ref<UserWisdomSkill>>::New();
    return *data;
}

// Doesn't look for duplicates: an id added twice counts twice in the bonuses, and RemoveSkill()
// removes both entries.
void WisdomWrapper::AddSkill(int32_t id) {
    const auto skill = New<UserWisdomSkill>();
    skill->Id = id;
    Edit().ActiveWisdomSkills.Add(skill);
}

void WisdomWrapper::RemoveSkill(int32_t id) {
    ActiveSkills().RemoveAll([&](const auto& skill) { return skill->Id == id; });
}

List<Ref<UserWisdomSkill>> WisdomWrapper::RemoveSkillWithLevel(int32_t level) {
    const auto isOfLevel = [&](const auto& skill) { return Belongs(*skill, level); };
    // Collect the skills first, because they can't be found here after the removal.
    auto removed = ActiveSkills().Where(isOfLevel);
    ActiveSkills().RemoveAll(isOfLevel);
    return removed;
}

Action<UserEditGuard&> WisdomWrapper::AddPoints(int64_t points) {
    const auto configuration = StaticData::Current()->WisdomSkillsData;
    // Checked before Edit(), so that no data is created in this case. The caller still gets an
    // undo step, which does nothing.
    if (!Features()->WisdomSkills->Enabled || !configuration) return [](UserEditGuard&) {};
    auto& data = Edit();
    const double bonus = Owner().Effect().GetPowerEffect(EffectTypeId::WisdomPointsBonus);
    // For example, 200 points with a bonus of 25 give 200 * 1.25 = 250.
    const int64_t addedPoints = ToInt64(static_cast<double>(points) * (1 + bonus / 100));
    data.WisdomPoints += addedPoints;
    const int32_t oldLevel = data.CurrentWisdomLevel;
    // One call can raise several levels. If levels 3, 4 and 5 need 100, 130 and 200 points, a
    // player at level 2 who reaches 140 points gets to level 4. The loop also ends when the
    // configuration has no next level.
    const auto hasPointsForNextLevel = [&] {
        const auto nextLevelInfo = configuration->GetLevel(data.CurrentWisdomLevel + 1);
        return nextLevelInfo && data.WisdomPoints >= nextLevelInfo->WisdomPointsToAchieve;
    };
    while (hasPointsForNextLevel()) ++data.CurrentWisdomLevel;
    OnChanged.Enqueue();
    // Captures amounts by value, because `data` and the locals may be gone when the step runs.
    // Subtracting them keeps points that were added in the meantime.
    return [addedPoints, gainedLevels = data.CurrentWisdomLevel - oldLevel](UserEditGuard& user) {
        user.Wisdom().Edit().WisdomPoints -= addedPoints;
        user.Wisdom().Edit().CurrentWisdomLevel -= gainedLevels;
        user.Wisdom().OnChanged.Enqueue();
    };
}
}
