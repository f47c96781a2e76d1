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

/// What the player has received from AddPoints(): experience, and rewards for new levels. RemovePoints() needs this
/// object to take everything back.
class LevelUpUndoState : public Object {
public:
    int64_t Experience = 0;  // including the bonus at that time
    // The rewards for new levels. Null if the player hasn't reached a new level.
    Ref<RewardUndoState> RewardState;
    Ref<VipUndoState> VipState;
};

/// The player's level and experience, and the bonuses from the commander's skills.
class ExperienceWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Experience.OnChanged"};
    const UserEvent<> OnLevelChanged{"Experience.OnLevelChanged"};
    /// The level before the last level-up. A popup shows the player all levels that were reached since then. Null if
    /// the player has already seen the popup.
    std::optional<int32_t> OldLevel;
    /// The free storage space before the level-up. The player only received the rewards that fit into it, so the popup
    /// shows only these.
    RewardRoom OldRoom;

    int32_t Level() const;
    int64_t Experience() const;
    /// Returns how much experience is missing for the next level. Returns 0 at the highest level.
    int64_t GetNeededExperience() const;
    /// Returns the experience that the player gets for finishing the current or next level of a building or technology.
    /// Throws for other objects.
    int32_t GetPoints(const Ref<SceneObject>& sceneObject, bool forNextLevel) const;
    static bool IsHighLevelDefensiveObject(const SceneObject& so);
    /// Returns true if the player can't be attacked because they are a beginner. Returns false while the player has a
    /// shield, which replaces this protection.
    bool IsUserUnderNoviceProtection() const;

    // Total bonuses from the commander's skills: percentages for speeds and costs, and numbers for limits and counts.
    double GetBonus(SkillEffectTypeId skillEffectTypeId) const;
    /// Returns by how many percent the commander's skills make the training faster, for each type of troops. Returns
    /// null if the commander has no skills.
    Dictionary<int32_t, double> GetTroopsTrainingBonus() const;
    double GetTechnologyResearchSpeedBonus() const;
    double GetResourcesConsumptionBonus() const;
    double GetMutationCostBonus() const;
    int32_t GetAdditionalOccupiedLocationsBonus() const;
    int32_t GetCyborgsCountBonus() const;
    /// Players can do a limited number of robberies a day. Returns how many more the commander's skills and the
    /// bonuses of the alliance (`Tactics`) allow.
    int32_t GetAdditionalRobberyCountBonus() const;

    /// Saves the level and the free storage space before a level-up, for the popup about it. Keeps the older values if
    /// the player hasn't seen the last popup yet, because one popup then shows all new levels.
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
