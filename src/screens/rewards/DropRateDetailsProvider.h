#pragma once

#include "base/String.h"

namespace vantrel {

class BlackMarketItem;
enum class InventoryItemRareness : int32_t;

/// What may be inside of chests and scrolls, and how likely it is.
class DropRateDetailsProvider {
public:
    /// "" for what isn't opened.
    static String GetDropRateDetails(const BlackMarketItem& item);
    static String GetDetailsForInventoryChest(InventoryItemRareness rareness);
};

}
