#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

VANTREL_ENUM(SceneLayer, int32_t, All = -1, Default = 0, Future = 1)

VANTREL_ENUM(SpecialAbilityTypeId, int32_t, InfantryOffSuddenAttack = 1, InfantryDefDefensiveBuildingsBonus = 2,
             ArmoredOffUnitSpeedDeterminedByTroops = 3, ArmoredDefInvulnerabilityAgainstMissiles = 4,
             ArtilleryOffBunkerResourcesRobbery = 5, ArtilleryDefInvisibilityForRecon = 6,
             AirOffEnemyDefenceBuildingsWeakening = 7, AirDefFreeResurrection = 8)

}
