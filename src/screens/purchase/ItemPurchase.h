#pragma once

#include "base/Action.h"
#include "base/Ref.h"

namespace vantrel {

class BlackMarketItem;

/// Items of the black market, wherever they are offered.
class ItemPurchase {
public:
    /// One that the player has, on himself.
    static void Use(const BlackMarketItem& item);
    /// Asks first. `onBought` runs when the player has it.
    static void Buy(const Ref<const BlackMarketItem>& item, Action<> onBought);
};

}
