/*
 * Defines the numbers that classify building slots, shop groups and defensive buildings. The
 * values are explicit, so a new enumerator doesn't shift the others. `DefensiveKind` and
 * `DefensiveBuildings` agree only from 0 to 2: 3 is a road in the first and a catapult in the
 * second.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/* There is no 19. The `Future` kinds start at 100, so `Wall` is 15 but `FutureWall` is 105. */
VANTREL_ENUM(SlotKindId, int32_t, CommandCenter = 0, Standard = 1, TradeGate = 2, TradeGateVolumeUpdate = 3,
             TradeGateSpeedUpdate = 4, SkillTree = 5, UnitShop = 6, Bunker = 7, Radar = 8, ResourceTitanite = 9,
             ResourceUranium = 10, ResourceCredits = 11, Turrets = 12, Robots = 13, Decor = 14, Wall = 15, Gate = 16,
             Consulate = 17, Hospital = 18, UraniumPreparationFactory = 20, DragonHatchery = 21, FutureStandard = 100,
             FutureBarracks = 101, FutureResourcePlasma = 102, FutureResourcePlasmaStorage = 103,
             FutureResourceIncreasePlasmaProduction = 104, FutureWall = 105, FutureGate = 106)

VANTREL_ENUM(BuildingGroupId, int32_t, Administrative = 0, Vantrel = 1, Defensive = 2, Resource = 3, DecorForSector = 4,
             DecorForWalls = 5, DecorForSectorAndWalls = 6, DecorForLand = 7, BlackMarket = 8, Hidden = 100)

VANTREL_ENUM(DefensiveKind, int32_t, Wall = 0, Gate = 1, Tower = 2, Road = 3, DefenceObjects = 4, Flag = 5, Robot = 6,
             Holidays = 7, Vantrel = 8, Decor = 9)

VANTREL_ENUM(DefensiveBuildings, int32_t, Wall = 0, Gate = 1, Tower = 2, Catapult = 3, Ballista = 4)

}
