/*
 * Reads and changes the player's skill data, which may not exist yet. The getters treat missing
 * data as no skills and no points. `Edit()` instead creates the data and gives it the points
 * earned so far through raids and player levels. `Add()` goes through `Edit()`, and both `Add()`
 * and `Remove()` report a change through `OnChanged`.
 */
#include "model/heroes/SkillWrapper.h"

#include <algorithm>

#include "base/Exception.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSkillData.h"
#include "model/config/TreeElement.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/RaidWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

VANTREL_USER_PART(SkillWrapper, SkillData)

bool SkillWrapper::HasSkillData() const { return GameData().SkillData != nullptr; }
int32_t SkillWrapper::Points() const { return HasSkillData() ? GameData().SkillData->SkillPoints : 0; }
int32_t SkillWrapper::PointDiscardsCount() const {
    return HasSkillData() ? GameData().SkillData->PointDiscardsCount : 0;
}

List<Ref<Skill>> SkillWrapper::Get() const {
    const auto& data = GameData().SkillData;
    // `Remove()` changes the player's data through the list returned here, so a clone would break
    // it. The empty list is not stored anywhere, so adding to it would have no effect on the data.
    return data && data->Skills ? data->Skills : List<Ref<Skill>>::New();
}

Ref<Skill> SkillWrapper::Get(int32_t skillTypeId) const {
    return Get().FirstOrDefault([&](const auto& skill) { return skill->TypeId == skillTypeId; });
}

Ref<Skill> SkillWrapper::GetResearchingSkill() const {
    return Get().FirstOrDefault(
        [](const auto& skill) { return skill->ConstructionInfo && skill->ConstructionInfo->IsInProgress(); });
}

bool SkillWrapper::AllSkillsResearched() const {
    // A type that the player has never started has no `Skill` and makes the result false.
    return StaticData::Current()->SkillData->SkillTypes.All([this](const auto& type) {
        const auto skill = Get(type->Id);
        return skill && skill->IsMaxLevel();
    });
}

int32_t SkillWrapper::GetFirstShownRow() const {
    constexpr int32_t RowsAbove = 2;
    int32_t row = 0;
    for (const auto& element : StaticData::Current()->SkillTreeData)
        if (const auto skill = Get(element->TypeId); skill && skill->Level() > 0) row = std::max(row, element->Y);
    // If the last researched skill is in row 5, the result is 3. For row 1 the difference is -1,
    // so the result is 0.
    return std::max(row - RowsAbove, 0);
}

Ref<const Resources> SkillWrapper::GetDiscardPrice() const {
    const auto& prices = StaticData::Current()->SkillData->PointsDiscardPriceByAttempt;
    // With three prices, discard counts 0, 1 and 2 give the prices at these indexes, and a count
    // of 7 still gives the one at index 2. The list needs at least one price, otherwise the index
    // would be -1.
    return prices[std::min(PointDiscardsCount(), prices.Count() - 1)];
}

/// Returns how many skill points the player gets for reaching this level.
static int32_t GetPointsByUserLevel(int32_t level) {
    const auto configuration = StaticData::Current()->SkillData;
    if (!configuration || !configuration->SkillPointsPerLevel) return 0;
    // Each key is the last level of a range, so the pairs must come in ascending order. With (10,
    // 1) and (20, 2), level 10 gives 1 point and level 11 gives 2. A level above 20 throws.
    for (const auto& [lastLevel, points] : configuration->SkillPointsPerLevel)
        if (level <= lastLevel) return points;
    throw ArgumentException("level");
}

int32_t SkillWrapper::GetInitialPoints() const {
    constexpr int32_t FirstLevel = 5, PointsForRaidLevel = 2;
    int32_t points = PointsForRaidLevel * Owner().Raids().MaxWonLevel();
    // Levels below 5 give nothing. A player at level 7 who has won raid level 3 gets 2 * 3 = 6
    // points plus those for levels 5, 6 and 7.
    for (int32_t level = FirstLevel; level <= GameData().Account->Level; ++level) points += GetPointsByUserLevel(level);
    return points;
}

UserSkillData& SkillWrapper::Edit() {
    auto& data = GameData().SkillData;
    if (!data) {
        const int32_t initialPoints = GetInitialPoints();  // can throw, so call it before the data exists
        data = New<UserSkillData>();
        data->SkillPoints = initialPoints;
    }
    return *data;
}

void SkillWrapper::Add(const Ref<Skill>& skill) {
    // `Get()` also works without skill data, so a duplicate is refused before `Edit()` creates or
    // changes anything.
    if (Get(skill->TypeId)) throw ArgumentException("skill already added");
    auto& skills = Edit().Skills;
    if (!skills) skills = List<Ref<Skill>>::New();
    skills.Add(skill);
    OnChanged.Enqueue(skill);
}

void SkillWrapper::Remove(const Ref<Skill>& skill) {
    // Screens are notified only if the skill was really in the list. Without skill data this
    // searches an empty temporary list and does nothing.
    if (Get().Remove(skill)) OnChanged.Enqueue(skill);
}

}
