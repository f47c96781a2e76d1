#include "model/quests/GlobalEventsWrapper.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"

namespace vantrel {

// Minutes of work that are worth a point.
static constexpr double BuildingInterval = 10;
static constexpr double SkillInterval = 5;
static constexpr double InventoryItemInterval = 5;
static constexpr double DragonAbilityInterval = 6;

bool GlobalEventsWrapperReadOnly::AllianceRatingEnabled(const Quest& quest) {
    return !quest.TournamentAlliancePointsBonuses.IsNullOrEmpty() ||
           !quest.TournamentAllianceRatingBonuses.IsNullOrEmpty() || quest.TournamentForAlliances;
}

bool GlobalEventsWrapperReadOnly::IsTournamentPassedType(const Quest& quest, TournamentStatsType statsType) {
    return quest.StatisticsWeights &&
           quest.StatisticsWeights.Any([&](const auto& weight) { return weight->StatsType == statsType; });
}

void GlobalEventsWrapper::SetTournaments(const List<Ref<QuestState>>& states) {
    _tournaments =
        states.OrderBy([](const auto& state) { return state->TimeDeadline.value_or(DateTime::MaxValue()); });
}

/// The seconds that the object's level took; 0 when that isn't known.
static double SecondsOf(const SceneObject& obj) {
    const auto type = obj.Type();
    const auto level = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(obj.Level()) : nullptr;
    return level ? static_cast<double>(level->ConstructionSeconds) : 0;
}

void GlobalEventsWrapper::BuildingFinished(const SceneObject& obj) {
    AddTournamentPoints(TournamentStatsType::BuildingsFinished, SecondsOf(obj) / 60 / BuildingInterval, false);
}

void GlobalEventsWrapper::TechnologyFinished(const SceneObject& obj) {
    AddTournamentPoints(TournamentStatsType::TechnologiesFinished, SecondsOf(obj) / 60 / BuildingInterval, false);
}

void GlobalEventsWrapper::InventoryItemFinished(const SceneObject& obj) {
    AddTournamentPoints(TournamentStatsType::InventoryItemFinished, SecondsOf(obj) / 60 / InventoryItemInterval, false);
}

void GlobalEventsWrapper::ExternalBuildingFinished(const ExternalBuilding& building) {
    const auto type = building.Type();
    if (const auto level = type ? type->GetLevelInfo(building.ConstructionInfo->Level) : nullptr)
        AddTournamentPoints(TournamentStatsType::BuildingsFinished, level->ConstructionMinutes / BuildingInterval,
                            false);
}

void GlobalEventsWrapper::SkillFinished(const Skill& skill) {
    const auto type = skill.SkillType();
    if (const auto level = type ? type->GetLevelInfo(skill.Level()) : nullptr)
        AddTournamentPoints(TournamentStatsType::SkillFinished,
                            static_cast<double>(level->ImprovementSeconds) / 60 / SkillInterval, false);
}

void GlobalEventsWrapper::DragonAbilityFinished(const Ability& ability) {
    const auto type = ability.AbilityType();
    if (const auto level = type ? type->GetLevelInfo(ability.Level()) : nullptr)
        AddTournamentPoints(TournamentStatsType::DragonAbilityFinished,
                            level->ImprovementSeconds / 60 / DragonAbilityInterval, false);
}

void GlobalEventsWrapper::TroopsTrained(const SceneObjectType& type, int64_t builtCount) {
    const double points = type.IsTroop() ? StaticData::Current()->GetTroopsPowerPoints(type.Id, builtCount) : 0;
    if (points > 0) AddTournamentPoints(TournamentStatsType::TroopsTrained, points, true);
}

void GlobalEventsWrapper::ExperienceGained(int64_t points) {
    AddTournamentPoints(TournamentStatsType::ExperienceGained, static_cast<double>(points), false);
}

void GlobalEventsWrapper::DragonMonsterHit(double points) {
    AddTournamentPoints(TournamentStatsType::DragonMonsterKilled,
                        points * AppModel::Settings().Features()->Dragon->DragonPointTournamentCoef, false);
}

static Ref<QuestCompletionTournament> TournamentOf(const QuestState& state) {
    if (!state.Completions) return nullptr;
    const auto completion =
        state.Completions.FirstOrDefault([](const auto& each) { return each->Tournament != nullptr; });
    return completion ? completion->Tournament : nullptr;
}

void GlobalEventsWrapper::AddTournamentPoints(TournamentStatsType statsType, double points, bool roundUp) {
    if (points == 0) return;
    const auto isOfType = [&](const auto& item) { return item->StatsType == statsType; };
    for (const auto& state : _tournaments) {
        if (state->TimeDeadline && *state->TimeDeadline < GameData().NormalizationTime) continue;
        const auto quest = Owner().Quests->GetQuestById(state->QuestId);
        const auto weight =
            quest && quest->StatisticsWeights ? quest->StatisticsWeights.FirstOrDefault(isOfType) : nullptr;
        const auto tournament = TournamentOf(*state);
        if (!weight || !tournament) continue;

        double gained = weight->Value * points * tournament->GlobalMissionLocalCoeff.value_or(1);
        if (roundUp) gained = std::max(RoundHalfAwayFromZero(gained), 1.0);
        auto& gathered = tournament->GatheredUserPoints;
        if (!gathered) gathered = List<Ref<TournamentStatisticsItem>>::New();
        auto item = gathered.FirstOrDefault(isOfType);
        if (!item) gathered.Add(item = New<TournamentStatisticsItem>(statsType, 0.0));
        item->Value += gained;
        AddPointsToAllianceRating(*state, gained);
        item->Value = std::max(item->Value, 0.0);
    }
}

void GlobalEventsWrapper::AddPointsToAllianceRating(const QuestState& state, double points) {
    const auto quest = Owner().Quests->GetQuestById(state.QuestId);
    const auto tournament = TournamentOf(state);
    if (!quest || !tournament || !quest->TournamentForAlliances || !Owner().Alliance->IsActive()) return;
    const DateTime trialEnd = GameData().AllianceData->TrialFinishExpectedDate.value_or(DateTime::MinValue());
    const TimeSpan length = tournament->TournamentEndDate - tournament->TournamentStartDate;
    const DateTime middle = tournament->TournamentStartDate + TimeSpan(length.Ticks() / 2);
    // Who joins late doesn't count, except where the alliance defends itself.
    if (IsTournamentPassedType(*quest, TournamentStatsType::TowerMassacre) ||
        (trialEnd <= GameData().NormalizationTime && trialEnd < middle))
        tournament->AllianceUserPoints += points;
}

}
