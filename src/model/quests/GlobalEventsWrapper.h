#pragma once

#include <cstdint>

#include "model/player/FeatureWrapper.h"
#include "model/quests/StaticDiscounts.h"

namespace vantrel {

class Ability;
class ExternalBuilding;
class Quest;
class QuestState;
class SceneObject;
class Skill;
enum class TournamentStatsType : int32_t;

class GlobalEventsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const Ref<vantrel::StaticDiscounts> StaticDiscounts = New<vantrel::StaticDiscounts>();
    /// Those that the player takes part in, by their deadlines.
    const List<Ref<QuestState>>& Tournaments() const noexcept { return _tournaments; }

    static bool AllianceRatingEnabled(const Quest& quest);
    /// Whether the quest scores that kind of activity.
    static bool IsTournamentPassedType(const Quest& quest, TournamentStatsType statsType);

protected:
    List<Ref<QuestState>> _tournaments = List<Ref<QuestState>>::New();
};

class GlobalEventsWrapper : public GlobalEventsWrapperReadOnly {
public:
    using GlobalEventsWrapperReadOnly::GlobalEventsWrapperReadOnly;

    void SetTournaments(const List<Ref<QuestState>>& states);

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
};

}
