/*
 * Kinds of task under which GeneralsWrapper remembers the last used general; the numbers serve as
 * dictionary keys, so renumbering would mismatch existing entries.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

VANTREL_ENUM(GeneralUsageType, int32_t, Monster = 1, RaidLocationAttack = 2, RaidLocationDefence = 3,
             IntelligenceAttack = 4, IntelligenceDefence = 5, AllianceCityAttack = 6, AllianceCityDefence = 7,
             TowerAttack = 8, TowerDefence = 9, DynamicMineAttack = 10, DynamicMineDefence = 11, SectorAttack = 12,
             SectorDefence = 13)

}
