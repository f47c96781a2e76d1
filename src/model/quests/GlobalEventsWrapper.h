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

/// The temporary events that the server runs for all players: tournaments, other quests, discounts and events
/// about generals. Functions return null if nothing is found.
class GlobalEventsWrapper : public FeatureWrapper {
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
    /// There are two kinds of events about generals. In one kind, the player must raise the level of generals. In the
    /// other kind, the player gets a general after using a certain number of scrolls. Returns true for the first kind.
    static bool IsLevelUpGeneralsEvent(const GlobalEvent& globalEvent);
    List<Ref<const GlobalEvent>> GetActiveLevelUpGeneralsEvents() const;
    List<Ref<const GlobalEvent>> GetActiveRobberyGeneralsEvents() const;
    Ref<const Resources> GetPrizeForGeneralsEvent(GeneralRank rank) const;

    static bool AllianceRatingEnabled(const Quest& quest);
    /// Returns true if the quest gives points for this kind of activity.
    static bool IsTournamentPassedType(const Quest& quest, TournamentStatsType statsType);
    /// Returns the first activity that the quest gives points for, or `None` if there is none.
    static TournamentStatsType GetTournamentStatsType(const Ref<const Quest>& quest);
    static int32_t GetTournamentStatsTypeId(const Ref<const Quest>& quest, int32_t shift);
    /// Returns a tournament that gives points for this activity. If `onlyRunning` is true, returns the running
    /// tournament that ends last. Otherwise returns the one that ends first, even if it is already over.
    Ref<QuestState> GetFirstTournament(TournamentStatsType statsType, bool onlyRunning) const;
    Ref<QuestState> GetTournamentByQuestId(TournamentStatsType statsType, int32_t questId) const;

    // In some tournaments, the prizes are multiplied by a factor that depends on points. A scale maps the
    // points to factors. There is one scale for the player's own points and one for the points of the alliance.
    Ref<const PointsScale> GetTournamentPointsToBonusScale(const QuestState& state) const;
    Ref<const PointsScale> GetAllianceTournamentPointsToBonusScale(const QuestState& state) const;
    /// Returns the factor by which the tournament multiplies its prizes, or an empty value if it has none.
    /// GetTournamentMultiplier() and GetTournamentCollectedPoints() throw if the tournament has none.
    std::optional<double> GetTournamentPointsToBonusFactor(const QuestState& state) const;
    double GetTournamentMultiplier(const QuestState& state) const;
    int64_t GetTournamentCollectedPoints(const QuestState& state) const;

    void SetTournaments(const List<Ref<QuestState>>& states);
    void Update(const List<Ref<const GlobalEvent>>& upcomingQuests) { _upcomingQuests = upcomingQuests; }
    void UpdateGeneralsEvents(const List<Ref<const GlobalEvent>>& upcomingEvents,
                              const List<Ref<const GlobalEvent>>& activeEvents);
    /// Requests the announced events again if they contain data about the player's alliance. Call this after the player
    /// has joined or left an alliance. Returns false if no request was needed.
    bool TryRefreshUpcomingGlobalEvents();

    // Call these functions when the player has finished something. They add tournament points. The number of points
    // depends on the new level, so first set the level.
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

    /// Adds points to all running tournaments that count this activity. Pass negative points to take earlier points
    /// back. If `roundUp` is true, rounds to whole points and adds at least 1, so use it only for positive points.
    void AddTournamentPoints(TournamentStatsType statsType, double points, bool roundUp);
    /// Adds points to the player's contribution to the alliance, unless the player has joined the alliance too late to
    /// contribute to this tournament.
    void AddPointsToAllianceRating(const QuestState& state, double points);
    /// Adds tournament points that the server has calculated. Does nothing if the list is null.
    void ApplyTournamentStatistics(const List<Ref<TournamentStatistics>>& statisticsDiff);

private:
    List<Ref<QuestState>> _tournaments = List<Ref<QuestState>>::New();
    List<Ref<const GlobalEvent>> _upcomingQuests;
    List<Ref<const GlobalEvent>> _upcomingGeneralsEvents;
    List<Ref<const GlobalEvent>> _activeGeneralsEvents;
};

}
