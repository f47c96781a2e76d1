#include "model/quests/GlobalEventsWrapper.h"

#include <algorithm>

#include "base/Number.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/BonusScale.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventCommands.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_USER_PART(GlobalEventsWrapper)

// In some tournaments, the player gets points for finished buildings, skills and so on. The longer the work takes, the
// more points the player gets: one point for this many minutes.
static constexpr double BuildingInterval = 10;
static constexpr double SkillInterval = 5;
static constexpr double InventoryItemInterval = 5;
static constexpr double DragonAbilityInterval = 6;

bool GlobalEventsWrapper::AllianceRatingEnabled(const Quest& quest) {
    return !quest.TournamentAlliancePointsBonuses.IsNullOrEmpty() ||
           !quest.TournamentAllianceRatingBonuses.IsNullOrEmpty() || quest.TournamentForAlliances;
}

/// Returns the factor (weight) by which the quest multiplies the points for this activity, or null if it gives none.
static Ref<const TournamentStatisticsItem> FindWeight(const Quest& quest, TournamentStatsType statsType) {
    if (!quest.StatisticsWeights) return nullptr;
    return quest.StatisticsWeights.FirstOrDefault([&](const auto& weight) { return weight->StatsType == statsType; });
}

bool GlobalEventsWrapper::IsTournamentPassedType(const Quest& quest, TournamentStatsType statsType) {
    return static_cast<bool>(FindWeight(quest, statsType));
}

TournamentStatsType GlobalEventsWrapper::GetTournamentStatsType(const Ref<const Quest>& quest) {
    return quest && !quest->StatisticsWeights.IsNullOrEmpty() ? quest->StatisticsWeights.First()->StatsType
                                                              : TournamentStatsType::None;
}
int32_t GlobalEventsWrapper::GetTournamentStatsTypeId(const Ref<const Quest>& quest, int32_t shift) {
    return static_cast<int32_t>(GetTournamentStatsType(quest)) - shift;
}

Ref<QuestState> GlobalEventsWrapper::GetFirstTournament(TournamentStatsType statsType, bool onlyRunning) const {
    const auto countsActivity = [&](const Ref<QuestState>& state) {
        const auto quest = Owner().Quests().GetQuestById(state->QuestId);
        return quest && IsTournamentPassedType(*quest, statsType) && state->Find(&QuestCompletion::Tournament);
    };
    const auto isRunning = [&](const Ref<QuestState>& state) {
        return state->StateId != QuestStateId::Completed && state->TimeDeadline &&
               *state->TimeDeadline > GameData().NormalizationTime;
    };
    if (!onlyRunning) return _tournaments.FirstOrDefault(countsActivity);  // the list is sorted by the end
    return _tournaments.Where([&](const auto& state) { return isRunning(state) && countsActivity(state); })
        .FindMax([](const auto& state) { return *state->TimeDeadline; });
}

/// Returns the player's progress in the tournament with this quest id. Returns null if the player doesn't take part, or
/// if the tournament gives no points for the activity `statsType`.
Ref<QuestState> GlobalEventsWrapper::GetTournamentByQuestId(TournamentStatsType statsType, int32_t questId) const {
    const auto quest = Owner().Quests().GetQuestById(questId);
    if (!quest || !IsTournamentPassedType(*quest, statsType)) return nullptr;
    return _tournaments.FirstOrDefault(
        [&](const auto& state) { return state->QuestId == questId && state->Find(&QuestCompletion::Tournament); });
}

Ref<const PointsScale> GlobalEventsWrapper::GetTournamentPointsToBonusScale(const QuestState& state) const {
    const auto quest = Owner().Quests().GetQuestById(state.QuestId);
    return quest && !IsNullOrEmpty(quest->TournamentPointsToBonusFactor) ? quest->TournamentPointsToBonusFactor
                                                                         : nullptr;
}

/// In some tournaments, the prizes are multiplied by a factor that depends on the alliance's points. Returns the scale
/// that maps points to factors, or null if there is none. Small and large alliances have different scales.
Ref<const PointsScale> GlobalEventsWrapper::GetAllianceTournamentPointsToBonusScale(const QuestState& state) const {
    const auto quest = Owner().Quests().GetQuestById(state.QuestId);
    const auto tournament = state.Find(&QuestCompletion::Tournament);
    if (!quest || !tournament || !quest->TournamentAlliancePointsToBonusFactor) return nullptr;
    const int64_t memberCount = tournament->AllianceMembersCount;
    const Ref<const PointsScale> scale =
        quest->TournamentAlliancePointsToBonusFactor.FirstOrDefault([&](const auto& each) {
            // The number is 0 if the server hasn't sent it. Then the first scale is used.
            const bool isLargeEnough = memberCount == 0 || memberCount >= each->AllianceMembersCountMin;
            return isLargeEnough && memberCount <= each->AllianceMembersCountMax;
        });
    return IsNullOrEmpty(scale) ? nullptr : scale;
}

namespace {

/// Points of the player or of the alliance, and a scale that maps points to factors. The tournament's reward is
/// multiplied by the factor for these points.
struct Standing {
    Ref<const PointsScale> Scale;
    int64_t Points;
};

/// In some tournaments, the reward is multiplied by a factor that depends on points. Returns these points, and the
/// scale that maps points to factors. The points are either the player's own or those of the alliance. Returns an empty
/// value if the tournament has no such factor.
std::optional<Standing> GetStanding(const GlobalEventsWrapper& events, const QuestState& state) {
    const auto tournament = state.Find(&QuestCompletion::Tournament);
    if (!tournament) return {};
    if (const auto scale = events.GetTournamentPointsToBonusScale(state))
        return Standing{scale, tournament->OverallPoints};
    if (const auto scale = events.GetAllianceTournamentPointsToBonusScale(state))
        return Standing{scale, tournament->AllianceOverallPoints};
    return {};
}

}

std::optional<double> GlobalEventsWrapper::GetTournamentPointsToBonusFactor(const QuestState& state) const {
    const auto standing = GetStanding(*this, state);
    return standing ? std::optional(standing->Scale->GetPrev(standing->Points, 1)) : std::nullopt;
}
double GlobalEventsWrapper::GetTournamentMultiplier(const QuestState& state) const {
    if (const auto factor = GetTournamentPointsToBonusFactor(state)) return *factor;
    throw ArgumentException("state");
}
int64_t GlobalEventsWrapper::GetTournamentCollectedPoints(const QuestState& state) const {
    if (const auto standing = GetStanding(*this, state)) return standing->Points;
    throw ArgumentException("state");
}

static Ref<QuestState> FirstOf(const QuestWrapper& quests, QuestCategoryId category) {
    return quests.OpenedStates().FirstOrDefault([&](const auto& state) {
        const auto quest = quests.GetQuestById(state->QuestId);
        return quest && quest->CategoryId == category;
    });
}
Ref<QuestState> GlobalEventsWrapper::GlobalMission() const {
    return FirstOf(Owner().Quests(), QuestCategoryId::GlobalMission);
}
Ref<QuestState> GlobalEventsWrapper::PvP() const { return FirstOf(Owner().Quests(), QuestCategoryId::PvP); }

Ref<const Quest> GlobalEventsWrapper::GetGlobalEventQuest(const GlobalEvent& globalEvent) {
    return globalEvent.GlobalEventQuestData ? globalEvent.GlobalEventQuestData->Quest : nullptr;
}
Ref<QuestState> GlobalEventsWrapper::GetGlobalEventQuestState(const GlobalEvent& globalEvent) const {
    const auto quest = GetGlobalEventQuest(globalEvent);
    return quest ? Owner().Quests().GetStateByPrototype(quest->PrototypeId) : nullptr;
}

bool GlobalEventsWrapper::IsEventActive(const GlobalEvent& globalEvent) const {
    const auto& dates = globalEvent.DateFilter;
    return dates && dates->DateTo && *dates->DateTo > GameData().NormalizationTime;
}

bool GlobalEventsWrapper::IsLevelUpGeneralsEvent(const GlobalEvent& globalEvent) {
    const auto& data = globalEvent.GlobalEventGeneralsData;
    return data && !data->GuaranteedResult && !data->TemplateId;
}

List<Ref<const GlobalEvent>> GlobalEventsWrapper::GetActiveLevelUpGeneralsEvents() const {
    if (!_activeGeneralsEvents) return List<Ref<const GlobalEvent>>::New();
    return _activeGeneralsEvents.Where(
        [&](const auto& event) { return IsLevelUpGeneralsEvent(*event) && IsEventActive(*event); });
}
List<Ref<const GlobalEvent>> GlobalEventsWrapper::GetActiveRobberyGeneralsEvents() const {
    if (!_activeGeneralsEvents) return List<Ref<const GlobalEvent>>::New();
    return _activeGeneralsEvents.Where([&](const auto& event) {
        return event->GlobalEventGeneralsData && !IsLevelUpGeneralsEvent(*event) && IsEventActive(*event);
    });
}

Ref<const Resources> GlobalEventsWrapper::GetPrizeForGeneralsEvent(GeneralRank rank) const {
    const auto info = StaticData::Current()->GeneralsData->RankInfos.GetValueOrDefault(static_cast<int32_t>(rank));
    return info ? info->MaxLevelReward : nullptr;
}

void GlobalEventsWrapper::UpdateGeneralsEvents(const List<Ref<const GlobalEvent>>& upcomingEvents,
                                               const List<Ref<const GlobalEvent>>& activeEvents) {
    _upcomingGeneralsEvents = upcomingEvents;
    _activeGeneralsEvents = activeEvents;
}

bool GlobalEventsWrapper::TryRefreshUpcomingGlobalEvents() {
    if (!_upcomingQuests || !_upcomingQuests.Any([](const auto& event) { return event->TeaserData != nullptr; }))
        return false;
    New<RefreshUpcomingGlobalEventsCmd>()->DisableErrorPopup()->Execute();
    return true;
}

void GlobalEventsWrapper::SetTournaments(const List<Ref<QuestState>>& states) {
    _tournaments =
        states.OrderBy([](const auto& state) { return state->TimeDeadline.value_or(DateTime::MaxValue()); });
}

/// Returns the construction time of the object's current level in seconds, or 0 if it isn't known.
static double SecondsOf(const SceneObject& obj) {
    const auto type = obj.Type();
    const auto level = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(obj.Level()) : nullptr;
    return level ? static_cast<double>(level->ConstructionSeconds) : 0;
}

void GlobalEventsWrapper::BuildingFinished(const SceneObject& obj) {
    AddTournamentPoints(TournamentStatsType::BuildingsFinished, SecondsOf(obj) / 60 / BuildingInterval,
                        /*roundUp=*/false);
}

void GlobalEventsWrapper::TechnologyFinished(const SceneObject& obj) {
    AddTournamentPoints(TournamentStatsType::TechnologiesFinished, SecondsOf(obj) / 60 / BuildingInterval,
                        /*roundUp=*/false);
}

void GlobalEventsWrapper::InventoryItemFinished(const SceneObject& obj) {
    AddTournamentPoints(TournamentStatsType::InventoryItemFinished, SecondsOf(obj) / 60 / InventoryItemInterval,
                        /*roundUp=*/false);
}

void GlobalEventsWrapper::ExternalBuildingFinished(const ExternalBuilding& building) {
    const auto type = building.Type();
    if (const auto level = type ? type->GetLevelInfo(building.ConstructionInfo->Level) : nullptr)
        AddTournamentPoints(TournamentStatsType::BuildingsFinished, level->ConstructionMinutes / BuildingInterval,
                            /*roundUp=*/false);
}

void GlobalEventsWrapper::SkillFinished(const Skill& skill) {
    const auto type = skill.SkillType();
    if (const auto level = type ? type->GetLevelInfo(skill.Level()) : nullptr)
        AddTournamentPoints(TournamentStatsType::SkillFinished,
                            static_cast<double>(level->ImprovementSeconds) / 60 / SkillInterval, /*roundUp=*/false);
}

void GlobalEventsWrapper::DragonAbilityFinished(const Ability& ability) {
    const auto type = ability.AbilityType();
    if (const auto level = type ? type->GetLevelInfo(ability.Level()) : nullptr)
        AddTournamentPoints(TournamentStatsType::DragonAbilityFinished,
                            level->ImprovementSeconds / 60 / DragonAbilityInterval, /*roundUp=*/false);
}

void GlobalEventsWrapper::TroopsTrained(const SceneObjectType& type, int64_t builtCount) {
    const double points = type.IsTroop() ? StaticData::Current()->GetTroopsPowerPoints(type.Id, builtCount) : 0;
    if (points > 0) AddTournamentPoints(TournamentStatsType::TroopsTrained, points, /*roundUp=*/true);
}

void GlobalEventsWrapper::ExperienceGained(int64_t points) {
    AddTournamentPoints(TournamentStatsType::ExperienceGained, static_cast<double>(points), /*roundUp=*/false);
}

void GlobalEventsWrapper::DragonMonsterHit(double points) {
    AddTournamentPoints(TournamentStatsType::DragonMonsterKilled,
                        points * Features()->Dragon->DragonPointTournamentFactor, /*roundUp=*/false);
}

/// Adds points for one type of activity to the player's points in the tournament. Returns the entry that contains all
/// points for this type.
static TournamentStatisticsItem& AddGatheredPoints(QuestCompletionTournament& tournament, TournamentStatsType statsType,
                                                   double points) {
    auto& gathered = tournament.GatheredUserPoints;
    if (!gathered) gathered = List<Ref<TournamentStatisticsItem>>::New();
    auto item = gathered.FirstOrDefault([&](const auto& each) { return each->StatsType == statsType; });
    if (!item) gathered.Add(item = New<TournamentStatisticsItem>(statsType, 0.0));
    item->Value += points;
    return *item;
}

/// Each tournament multiplies the points by its own factor. The player's points never fall below 0.
void GlobalEventsWrapper::AddTournamentPoints(TournamentStatsType statsType, double points, bool roundUp) {
    if (points == 0) return;
    for (const auto& state : _tournaments) {
        const bool isOver = state->TimeDeadline && *state->TimeDeadline < GameData().NormalizationTime;
        if (isOver) continue;
        const auto quest = Owner().Quests().GetQuestById(state->QuestId);
        const auto weight = quest ? FindWeight(*quest, statsType) : nullptr;
        const auto tournament = state->Find(&QuestCompletion::Tournament);
        if (!weight || !tournament) continue;

        double gainedPoints = weight->Value * points * tournament->GlobalMissionLocalFactor.value_or(1);
        if (roundUp) gainedPoints = std::max(RoundHalfAwayFromZero(gainedPoints), 1.0);
        auto& item = AddGatheredPoints(*tournament, statsType, gainedPoints);
        AddPointsToAllianceRating(*state, gainedPoints);
        item.Value = std::max(item.Value, 0.0);  // the points for the alliance may be negative
        Owner().Quests().QuestStateChanged.Enqueue(state);
    }
}

/// New members of an alliance have a trial period, and contribute nothing during this period. If it ends in the second
/// half of the tournament, they contribute nothing to this tournament at all. `TowerMassacre` tournaments are an
/// exception: all members contribute at once.
void GlobalEventsWrapper::AddPointsToAllianceRating(const QuestState& state, double points) {
    const auto quest = Owner().Quests().GetQuestById(state.QuestId);
    const auto tournament = state.Find(&QuestCompletion::Tournament);
    if (!quest || !tournament || !quest->TournamentForAlliances || !Owner().Alliance().IsActive()) return;
    const DateTime trialEnd = GameData().AllianceData->TrialFinishExpectedDate.value_or(DateTime::MinValue());
    const TimeSpan duration = tournament->TournamentEndDate - tournament->TournamentStartDate;
    const DateTime halfTime = tournament->TournamentStartDate + TimeSpan(duration.Ticks() / 2);
    const bool isTowerTournament = IsTournamentPassedType(*quest, TournamentStatsType::TowerMassacre);
    const bool hasJoinedInTime = trialEnd <= GameData().NormalizationTime && trialEnd < halfTime;
    if (isTowerTournament || hasJoinedInTime) tournament->AllianceUserPoints += points;
}

/// `statisticsDiff` has an entry for each tournament in which the player gets points.
void GlobalEventsWrapper::ApplyTournamentStatistics(const List<Ref<TournamentStatistics>>& statisticsDiff) {
    if (!statisticsDiff) return;
    for (const auto& state : _tournaments) {
        const auto tournament = state->Find(&QuestCompletion::Tournament);
        const auto diff = statisticsDiff.FirstOrDefault([&](const auto& each) {
            return each->PrototypeId == state->PrototypeId && each->QuestId == state->QuestId;
        });
        if (!tournament || !diff || !diff->Statistics) continue;
        for (const auto& item : diff->Statistics) {
            AddGatheredPoints(*tournament, item->StatsType, item->Value);
            AddPointsToAllianceRating(*state, item->Value);
        }
        Owner().Quests().QuestStateChanged.Enqueue(state);
    }
}

}
