#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

VANTREL_ENUM(SceneLayer, int32_t, All = -1, Default = 0, Future = 1)

VANTREL_ENUM(SpecialAbilityTypeId, int32_t, InfantryOffSuddenAttack = 1, InfantryDefDefensiveBuildingsBonus = 2,
             ArmoredOffUnitSpeedDeterminedByTroops = 3, ArmoredDefInvulnerabilityAgainstMissiles = 4,
             ArtilleryOffBunkerResourcesRobbery = 5, ArtilleryDefInvisibilityForRecon = 6,
             AirOffEnemyDefenceBuildingsWeakening = 7, AirDefFreeResurrection = 8)

/// A kind of fight, or a report about a fight. Some screens show the special abilities of troops, and each kind of
/// fight allows other abilities. `Unavailable` means that the screen shows no abilities.
VANTREL_ENUM(SpecialAbilityEvent, int32_t, Unavailable = 0, SectorRaid = 1, SectorReinforcement = 2, SectorRecon = 3,
             OwnSectorDefence = 4, DynamicMineOccupation = 5, DynamicMineAttack = 6, DynamicMineRecon = 7,
             DynamicMineReinforcement = 8, TowerOccupation = 9, TowerRecon = 10, TowerReinforcement = 11,
             AllianceCityAttack = 12, AllianceCityRecon = 13, AllianceCityReinforcement = 14, FutureInfestation = 15,
             Bunker = 16, OwnSectorFireballed = 17, OwnReinforcementsFireballed = 18, ReportSectorReinforcement = 19,
             ReportOwnSectorDefence = 20, ReportTowerReinforcement = 21, ReportAllianceCityReinforcement = 22)

}
