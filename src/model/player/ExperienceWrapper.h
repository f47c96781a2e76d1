#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

class RewardUndoState;
class SceneObject;
class VipUndoState;
enum class SkillEffectTypeId : int32_t;

/// What the player got for a deed, to take it back.
class LevelUpUndoState : public Object {
public:
    int64_t Experience = 0;  // with the bonus of that time
    // For new levels; null when he reached none.
    Ref<RewardUndoState> RewardState;
    Ref<VipUndoState> VipState;
};

/// The player's level and experience, and what depends on them and on the commander's skills.
class ExperienceWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Experience.OnChanged"};
    const UserEvent<> OnLevelChanged{"Experience.OnLevelChanged"};
    /// The level before the last rise, until the player has been shown it.
    std::optional<int32_t> OldLevel;
    /// And what room the stores had then for that which the levels bring.
    RewardRoom OldRoom;

    int32_t Level() const;
    int64_t Experience() const;
    /// Until the next level; 0 at the last one.
    int64_t GetNeededExperience() const;
    /// What a building or technology is worth at its level, or at the next one. Anything else throws.
    int32_t GetPoints(const Ref<SceneObject>& sceneObject, bool forNextLevel) const;
    static bool IsHighLevelDefenciveObject(const SceneObject& so);
    /// False as long as a shield protects the player anyway.
    bool IsUserUnderNoviceProtection() const;

    // What the commander's skills add up to, in percent or as a count.
    double GetBonus(SkillEffectTypeId skillEffectTypeId) const;
    /// By troops type; absent without skills.
    Dictionary<int32_t, double> GetTroopsTrainingBonus() const;
    double GetTechnologyResearchSpeedBonus() const;
    double GetResourcesConsumptionBonus() const;
    double GetMutationCostBonus() const;
    int32_t GetAdditionalOccupiedLocationsBonus() const;
    int32_t GetCyborgsCountBonus() const;
    /// With that of the alliance's tactics.
    int32_t GetAdditionalRobberyCountBonus() const;
};

class ExperienceWrapper : public ExperienceWrapperReadOnly {
public:
    using ExperienceWrapperReadOnly::ExperienceWrapperReadOnly;

    /// Before the player rises from that level. One that he wasn't shown yet counts as well.
    void NoteOldLevel(const UserReadGuard& user, int32_t level);
    void SetExperience(int64_t experience);
    /// With the player's bonus. Gives what to take it back with.
    Ref<LevelUpUndoState> AddPoints(int64_t amount, bool addToTournament);
    /// Exactly what `AddPoints` added.
    void RemovePoints(const LevelUpUndoState& added, bool addToTournament);
    Ref<LevelUpUndoState> LevelUp(int32_t numberOfLevels);
    void DownLevel(const LevelUpUndoState& undoState, int32_t numberOfLevels);
};

}
