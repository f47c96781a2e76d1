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

/// The rewards that the player has received for experience points. RemovePoints() needs this object to take the rewards
/// back.
class LevelUpUndoState : public Object {
public:
    int64_t Experience = 0;  // including the bonus at that time
    // The rewards for new levels. Null if the player hasn't reached a new level.
    Ref<RewardUndoState> RewardState;
    Ref<VipUndoState> VipState;
};

/// The player's level and experience, and the bonuses from the commander's skills.
class ExperienceWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Experience.OnChanged"};
    const UserEvent<> OnLevelChanged{"Experience.OnLevelChanged"};
    /// The level before the last level-up, until the player has seen the popup about it. Null if there is nothing to
    /// show.
    std::optional<int32_t> OldLevel;
    /// The free storage space at the time of the level-up. It limits the rewards that the popup shows.
    RewardRoom OldRoom;

    int32_t Level() const;
    int64_t Experience() const;
    /// Returns how much experience is missing for the next level. Returns 0 at the highest level.
    int64_t GetNeededExperience() const;
    /// Returns the experience for a building or technology at its current or next level. Throws for other objects.
    int32_t GetPoints(const Ref<SceneObject>& sceneObject, bool forNextLevel) const;
    static bool IsHighLevelDefenciveObject(const SceneObject& so);
    /// Returns true if the player is protected as a beginner. Returns false while a shield protects the player instead.
    bool IsUserUnderNoviceProtection() const;

    // These functions return the sum of a bonus over the commander's skills: a percentage for speeds and costs, and a
    // number for limits and counts.
    double GetBonus(SkillEffectTypeId skillEffectTypeId) const;
    /// Returns by how many percent the commander's skills make the training faster, for each type of troops. Returns
    /// null if the commander has no skills.
    Dictionary<int32_t, double> GetTroopsTrainingBonus() const;
    double GetTechnologyResearchSpeedBonus() const;
    double GetResourcesConsumptionBonus() const;
    double GetMutationCostBonus() const;
    int32_t GetAdditionalOccupiedLocationsBonus() const;
    int32_t GetCyborgsCountBonus() const;
    /// Returns how many additional robberies the player can do because of the commander's skills and the alliance's
    /// tactics.
    int32_t GetAdditionalRobberyCountBonus() const;
};

class ExperienceWrapper : public ExperienceWrapperReadOnly {
public:
    using ExperienceWrapperReadOnly::ExperienceWrapperReadOnly;

    /// Remembers the level and the free storage before a level-up. Does nothing if a previous level-up hasn't been
    /// shown to the player yet.
    void RememberOldLevel(const UserReadGuard& user, int32_t level);
    void SetExperience(int64_t experience);
    /// Adds experience, including the player's bonus. Returns the data that RemovePoints() needs to undo this.
    Ref<LevelUpUndoState> AddPoints(int64_t amount, bool addToTournament);
    /// Undoes AddPoints().
    void RemovePoints(const LevelUpUndoState& added, bool addToTournament);
    Ref<LevelUpUndoState> LevelUp(int32_t numberOfLevels);
    void DownLevel(const LevelUpUndoState& undoState, int32_t numberOfLevels);
};

}
