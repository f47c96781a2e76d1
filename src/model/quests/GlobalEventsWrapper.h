#pragma once

#include <cstdint>
#include <optional>

#include "model/player/FeatureWrapper.h"
#include "model/quests/Scale.h"
#include "model/quests/StaticDiscounts.h"

namespace vantrel {

class Ability;
class ExternalBuilding;
class GlobalEvent;
class Quest;
class QuestState;
class Resources;
class SceneObject;
class Skill;
class TournamentStatistics;
enum class GeneralRank : int32_t;
enum class TournamentStatsType : int32_t;

/// What the server holds for all players for a time: tournaments and other quests, discounts, events of generals. What
/// isn't there is null.
class GlobalEventsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const Ref<vantrel::StaticDiscounts> StaticDiscounts = New<vantrel::StaticDiscounts>();
    /// Those that the player takes part in, by their deadlines.
    const List<Ref<QuestState>>& Tournaments() const noexcept { return _tournaments; }
    Ref<QuestState> GlobalMission() const;
    Ref<QuestState> PvP() const;

    /// Quests that are announced.
    const List<Ref<const GlobalEvent>>& UpcomingGlobalEventQuests() const noexcept { return _upcomingQuests; }
    static Ref<const Quest> GetGlobalEventQuest(const GlobalEvent& globalEvent);
    Ref<QuestState> GetGlobalEventQuestState(const GlobalEvent& globalEvent) const;
    /// One without an end isn't.
    bool IsEventActive(const GlobalEvent& globalEvent) const;

    const List<Ref<const GlobalEvent>>& UpcomingGeneralsEvents() const noexcept { return _upcomingGeneralsEvents; }
    const List<Ref<const GlobalEvent>>& ActiveGeneralsEvents() const noexcept { return _activeGeneralsEvents; }
    /// The others are about robbery.
    static bool IsLevelUpGeneralsEvent(const GlobalEvent& globalEvent);
    List<Ref<const GlobalEvent>> GetActiveLevelUpGeneralsEvents() const;
    List<Ref<const GlobalEvent>> GetActiveRobberyGeneralsEvents() const;
    Ref<const Resources> GetPrizeForGeneralsEvent(GeneralRank rank) const;

    static bool AllianceRatingEnabled(const Quest& quest);
    /// Whether the quest scores that kind of activity.
    static bool IsTournamentPassedType(const Quest& quest, TournamentStatsType statsType);
    /// What it scores first of all.
    static TournamentStatsType GetTournamentStatsType(const Ref<const Quest>& quest);
    static int32_t GetTournamentStatsTypeId(const Ref<const Quest>& quest, int32_t shiftCoef);
    /// The one to show for a kind of activity: the first to end, or of those that run the last.
    Ref<QuestState> GetFirstTournament(TournamentStatsType statsType, bool orderByDeadline) const;
    Ref<QuestState> GetTournamentByQuestId(TournamentStatsType statsType, int32_t questId) const;

    // Tournaments multiply their prizes, by the player's points or those of the alliance.
    Ref<const PointsScale> GetTournamentPointsToBonusSacle(const QuestState& state) const;
    Ref<const PointsScale> GetAllianceTournamentPointsToBonusScale(const QuestState& state) const;
    /// Absent when the tournament has none; the next two throw then.
    std::optional<double> GetTournamentPointsToBonusCoeff(const QuestState& state) const;
    double GetTournamentMultiplier(const QuestState& state) const;
    int64_t GetTournamentCollectedPoints(const QuestState& state) const;

protected:
    List<Ref<QuestState>> _tournaments = List<Ref<QuestState>>::New();
    List<Ref<const GlobalEvent>> _upcomingQuests;
    List<Ref<const GlobalEvent>> _upcomingGeneralsEvents;
    List<Ref<const GlobalEvent>> _activeGeneralsEvents;
};

class GlobalEventsWrapper : public GlobalEventsWrapperReadOnly {
public:
    using GlobalEventsWrapperReadOnly::GlobalEventsWrapperReadOnly;

    void SetTournaments(const List<Ref<QuestState>>& states);
    void Update(const List<Ref<const GlobalEvent>>& upcomingQuests) { _upcomingQuests = upcomingQuests; }
    void UpdateGeneralsEvents(const List<Ref<const GlobalEvent>>& upcomingEvents,
                              const List<Ref<const GlobalEvent>>& activeEvents);
    /// The player's alliance is another one: asks anew for what is announced if that depends on it. False if not.
    bool TryRefreshUpcomingGlobalEvents() const;

    // What tournaments score, each told once when it happens. The objects are at their new levels.
    void BuildingFinished(const SceneObject& obj);
    void TechnologyFinished(const SceneObject& obj);
    void InventoryItemFinished(const SceneObject& obj);
    void ExternalBuildingFinished(const ExternalBuilding& building);
    void SkillFinished(const Skill& skill);
    void DragonAbilityFinished(const Ability& ability);
    void TroopsTrained(const SceneObjectType& type, int64_t builtCount);
    /// Below 0 when it is taken back.
    void ExperienceGained(int64_t points);
    void DragonMonsterHit(double points);

    /// `roundUp` gives whole points, and at least one.
    void AddTournamentPoints(TournamentStatsType statsType, double points, bool roundUp);
    /// To the player's share in the alliance's standing, unless he joined too late.
    void AddPointsToAllianceRating(const QuestState& state, double points);
    /// Adds points that the server counted; an absent list does nothing.
    void ApplyTournamentStatistics(const List<Ref<TournamentStatistics>>& statisticsDiff);
};

}
