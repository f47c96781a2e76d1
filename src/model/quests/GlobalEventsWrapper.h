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

/// Reads the temporary events that the server runs for all players: tournaments, other quests, discounts and events
/// about generals. Functions return null if nothing is found.
class GlobalEventsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const Ref<vantrel::StaticDiscounts> StaticDiscounts = New<vantrel::StaticDiscounts>();
    /// Returns the tournaments that the player takes part in, sorted by their end.
    const List<Ref<QuestState>>& Tournaments() const noexcept { return _tournaments; }
    Ref<QuestState> GlobalMission() const;
    Ref<QuestState> PvP() const;

    const List<Ref<const GlobalEvent>>& UpcomingGlobalEventQuests() const noexcept { return _upcomingQuests; }
    static Ref<const Quest> GetGlobalEventQuest(const GlobalEvent& globalEvent);
    Ref<QuestState> GetGlobalEventQuestState(const GlobalEvent& globalEvent) const;
    /// Returns true if the event has an end time that hasn't passed yet.
    bool IsEventActive(const GlobalEvent& globalEvent) const;

    const List<Ref<const GlobalEvent>>& UpcomingGeneralsEvents() const noexcept { return _upcomingGeneralsEvents; }
    const List<Ref<const GlobalEvent>>& ActiveGeneralsEvents() const noexcept { return _activeGeneralsEvents; }
    /// There are two kinds of events with generals. Returns true if the player must raise the level of generals.
    /// Returns false if the player gets a general after using a certain number of scrolls.
    static bool IsLevelUpGeneralsEvent(const GlobalEvent& globalEvent);
    List<Ref<const GlobalEvent>> GetActiveLevelUpGeneralsEvents() const;
    List<Ref<const GlobalEvent>> GetActiveRobberyGeneralsEvents() const;
    Ref<const Resources> GetPrizeForGeneralsEvent(GeneralRank rank) const;

    static bool AllianceRatingEnabled(const Quest& quest);
    /// Returns true if the quest gives points for this kind of activity.
    static bool IsTournamentPassedType(const Quest& quest, TournamentStatsType statsType);
    /// Returns the first activity that the quest gives points for.
    static TournamentStatsType GetTournamentStatsType(const Ref<const Quest>& quest);
    static int32_t GetTournamentStatsTypeId(const Ref<const Quest>& quest, int32_t shiftCoef);
    /// Returns the tournament that ends first among those that give points for this activity. If `orderByDeadline` is
    /// true, returns the one that ends last, and ignores tournaments that are over.
    Ref<QuestState> GetFirstTournament(TournamentStatsType statsType, bool orderByDeadline) const;
    Ref<QuestState> GetTournamentByQuestId(TournamentStatsType statsType, int32_t questId) const;

    // These functions return the scale that converts the player's or the alliance's points into a coefficient. The
    // tournament multiplies its prizes by this coefficient.
    Ref<const PointsScale> GetTournamentPointsToBonusSacle(const QuestState& state) const;
    Ref<const PointsScale> GetAllianceTournamentPointsToBonusScale(const QuestState& state) const;
    /// Returns the coefficient for the prizes of a tournament, or an empty value if it has none. The next two functions
    /// throw in that case.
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
    /// Requests the announced events again if they depend on the player's alliance. Returns false if they don't. Call
    /// this after the player has changed the alliance.
    bool TryRefreshUpcomingGlobalEvents() const;

    // These functions add tournament points for an activity. Call them once for each activity, after the object has
    // reached its new level.
    void BuildingFinished(const SceneObject& obj);
    void TechnologyFinished(const SceneObject& obj);
    void InventoryItemFinished(const SceneObject& obj);
    void ExternalBuildingFinished(const ExternalBuilding& building);
    void SkillFinished(const Skill& skill);
    void DragonAbilityFinished(const Ability& ability);
    void TroopsTrained(const SceneObjectType& type, int64_t builtCount);
    /// Adds tournament points for gained experience. A negative number takes points back.
    void ExperienceGained(int64_t points);
    void DragonMonsterHit(double points);

    /// Adds points to all running tournaments that count this activity. If `roundUp` is true, rounds to whole points
    /// and adds at least one point.
    void AddTournamentPoints(TournamentStatsType statsType, double points, bool roundUp);
    /// Adds points to the player's contribution to the alliance, unless the player has joined the alliance too late.
    void AddPointsToAllianceRating(const QuestState& state, double points);
    /// Adds tournament points that the server has calculated. Does nothing if the list is null.
    void ApplyTournamentStatistics(const List<Ref<TournamentStatistics>>& statisticsDiff);
};

}
