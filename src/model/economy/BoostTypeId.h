#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The effect of a boost:
/// - `Instant...` and `DailyQuest` shorten a job, for example a construction.
/// - `Resources...` increases the production of one resource for some time.
/// - `ResourcesConsumption...` reduces the upkeep of the troops for some time.
VANTREL_ENUM(BoostTypeId, int32_t, None = -1, InstantBuilding = 0, InstantTechnology = 1, InstantTroopsOrder = 2,
             ResourcesTitanite = 3, ResourcesUranium = 4, ResourcesMoney = 5, InstantTroopsQueue = 6,
             ResourcesConsumptionTitanite = 7, ResourcesConsumptionUranium = 8, ResourcesConsumptionMoney = 9,
             DailyQuest = 10, InstantHospital = 12, InstantSkill = 13, InstantItemDismantling = 14,
             InstantInventoryItem = 15, InstantTroopsQueueAvailable = 16, ResourcesSilver = 17,
             InstantDragonAbility = 18, InstantExternalBuilding = 19, InstantExternalBuildingForScrews = 20,
             InstantTroopsTierUpgrade = 21, ResourcesFuturePlasma = 22)

}
