/*
 * Registers the monster configuration and its level and visual data.
 */
#include "model/config/StaticMonsterData.h"

#include "base/Register.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// StaticMonsterData doesn't declare LevelInfos itself but inherits it, so renaming it in the base
// affects the registration below.
VANTREL_TYPE(MonsterLevelInfo, Object,
    FIELD(MonsterHitPoints, "h"),
    FIELD(GeneralExperience, "e"))

VANTREL_TYPE(MonsterVisualData, Object,
    FIELD(MonsterName, "n"))

VANTREL_TYPE(StaticMonsterData, Object,
    FIELD(LevelInfos, "l"),
    FIELD(MaxEnergyPoints, "e"),
    FIELD(EnergyRefillPrice, "x"),
    FIELD(EnergyPerHour, "m"),
    FIELD(MonsterHitPrice, "h"),
    FIELD(UnitsMovingOnMonsterLimit, "u"),
    FIELD(MonsterTypes, "v"))

}
