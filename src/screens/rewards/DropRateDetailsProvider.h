#pragma once

#include "base/String.h"

namespace vantrel {

class BlackMarketItem;
enum class InventoryItemRareness : int32_t;

/// Describes the possible content of chests and scrolls with its probabilities.
class DropRateDetailsProvider {
public:
    /// Returns "" if the item can't be opened.
    static String GetDropRateDetails(const BlackMarketItem& item);
    static String GetDetailsForInventoryChest(InventoryItemRareness rareness);
};

}
