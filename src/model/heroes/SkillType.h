/*
 * Describes the skills in the game's configuration: their place in the tree, the skills they
 * require and what their levels give. `SkillType` inherits the handling of its levels from
 * `LeveledTypeInfo`. The code that handles a finished research picks the effect by `EffectTypeId`
 * and then checks the `EffectValue` of the level reached.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class LocalizedText;

VANTREL_ENUM(SkillEffectTypeId, int32_t, None = 0, TroopsMovementSpeed = 1, TroopsTrainingSpeed = 2,
             TroopsResourcesConsumption = 3, TechnologyResearchSpeed = 4, CyborgsCount = 5, BuildingRepairSpeed = 6,
             OccupiedLocationsLimit = 7, MutationCost = 8, BattleExperience = 9, AdditionalRobberyCount = 10)

class RequiredSkill : public Object {
    VANTREL_OBJECT(RequiredSkill)
    int32_t SkillTypeId = 0;
    int32_t RequiredLevel = 0;
};

class SkillLevelInfo : public Object {
    VANTREL_OBJECT(SkillLevelInfo)
    double EffectValue = 0;
    int64_t ImprovementSeconds = 0;
};

/// A skill that the player can research, for example faster training of troops. `Skill` contains the level that the
/// player has reached.
class SkillType : public Object, public LeveledTypeInfo<SkillLevelInfo> {
    VANTREL_OBJECT(SkillType)
    int32_t Id = 0;
    Ref<const LocalizedText> Name;
    String IconUrl;
    String EngineIcon;
    int32_t X = 0;
    int32_t Y = 0;
    List<Ref<const RequiredSkill>> RequiredSkills;
    // Starts as 0, which is `None`, so a type without an effect matches no case when its research
    // is finished.
    SkillEffectTypeId EffectTypeId{};
    List<int32_t> AffectedTypes;
};

}
