#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The activities that tournaments give points for.
VANTREL_ENUM(TournamentStatsType, int32_t,
    None = -1, PvP = 1, PvE = 2, TroopsTrained = 3, ResourcesRobbed = 4, TowerTroopsKilled = 5,
    BuildingsFinished = 6, TechnologiesFinished = 7, ExperienceGained = 8, DynamicMinePvPRift = 9,
    DynamicMineResourcesCollected = 10, DynamicMinePvP = 11, DynamicMineResourcesCollectedRift = 12,
    DragonMonsterKilled = 13, DragonAbilityFinished = 14, UpgradeAllianceCity = 15, DowngradeEnemyAllianceCity = 16,
    AllianceCityTroopsKilled = 17, TowerMassacre = 18, InventoryItemFinished = 25, SkillFinished = 26,
    PvEPayout = 27, TroopsRevive = 28, TroopsBuy = 29, TroopsHeal = 30,
    TechnologiesFinishedWithAdvancedBonuses = 31, PvPWithCvCCompetitor = 32, PvPWithoutCvCCompetitor = 33,
    UpgradeTechAndBuildings = 76, AllianceCityFlags = 100, GeneralsExperience = 110, GeneralsRankUp = 111,
    GeneralsAwakening = 112)

}
