/*
 * Numbers the kinds of map target; Undefined is -1, and 0 is unassigned.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

VANTREL_ENUM(TargetObjectTypeId, int32_t, Undefined = -1, Sector = 1, RaidLocation = 2, Mine = 3, Tower = 4,
             DynamicMine = 5, AllianceCity = 6)

}
