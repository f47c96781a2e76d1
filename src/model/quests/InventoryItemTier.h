#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The tiers of inventory items. The number of a tier is the id of the technology that unlocks this tier. `AllTiers`
/// stands for all tiers.
VANTREL_ENUM(InventoryItemTier, int32_t, AllTiers = -1, Tier1 = 1058, Tier2 = 1062, Tier3 = 1065, Tier4 = 1070)

}
