#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The tiers of inventory items. The player unlocks each tier with a technology, whose id is the value.
VANTREL_ENUM(InventoryItemTier, int32_t, AllTires = -1, Tier1 = 1058, Tier2 = 1062, Tier3 = 1065, Tier4 = 1070)

}
