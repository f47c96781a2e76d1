#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class RewardUndoState;
class SceneObject;
class VipUndoState;
enum class SkillEffectTypeId : int32_t;

/// What a rise of the player's level gave, to take it back.
class LevelUpUndoState : public Object {
public:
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

    void SetExperience(int64_t experience);
    /// Gives what to undo with when the player reached a new level, else null.
    Ref<LevelUpUndoState> AddPoints(int64_t amount, bool addToTournament);
    /// Takes back what `AddPoints` added with the same amount. The bonus is that of now.
    void RemovePoints(const Ref<LevelUpUndoState>& rewardState, int64_t amount, bool addToTournament);
    Ref<LevelUpUndoState> LevelUp(int32_t numberOfLevels);
    void DownLevel(const Ref<LevelUpUndoState>& undoState, int32_t numberOfLevels);
};

}
