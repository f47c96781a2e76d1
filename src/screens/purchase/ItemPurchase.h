#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Ref.h"

namespace vantrel {

class BlackMarketItem;

/// Items of the black market, wherever they are offered.
class ItemPurchase {
public:
    /// So many that the player has, on himself: what they do, or the way there. `expires` says which of several chests.
    static void Use(const Ref<const BlackMarketItem>& item, int32_t count = 1, std::optional<DateTime> expires = {});
    /// Asks first. `onBought` runs when the player has it.
    static void Buy(const Ref<const BlackMarketItem>& item, Action<> onBought);
    /// The same, unless it can't be used now.
    static void BuyAndUse(const Ref<const BlackMarketItem>& item);
};

}
