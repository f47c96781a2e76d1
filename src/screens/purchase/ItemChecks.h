#pragma once

#include "base/Action.h"
#include "base/Ref.h"

namespace vantrel {

class BlackMarketItem;

/// What speaks against items of the black market.
class ItemChecks {
public:
    /// Runs `use` unless something forbids using the item now, which the player is told. Where it only costs him something, as
    /// an effect that the new one would replace, he is asked.
    static void BeforeUse(const Ref<const BlackMarketItem>& item, Action<> use);
    /// False when the player can't have another one, and knows why.
    static bool CanBuy(const BlackMarketItem& item);
};

}
