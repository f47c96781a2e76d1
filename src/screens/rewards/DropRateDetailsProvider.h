#pragma once

#include "base/String.h"

namespace vantrel {

class BlackMarketItem;
enum class InventoryItemRareness : int32_t;

/// Describes the possible content of chests and scrolls with its probabilities.
class DropRateDetailsProvider {
public:
    /// Returns a text with the possible content of a chest or scroll and the chance of each result. Returns "" for
    /// other items.
    static String GetDropRateDetails(const BlackMarketItem& item);
    static String GetDetailsForInventoryChest(InventoryItemRareness rareness);
};

}
