#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Ref.h"

namespace vantrel {

class BlackMarketItem;

/// What becomes of an item.
enum class ItemUse {
    Single,      // it does, asks or shows something of its own each time
    Together,    // it only adds something to what the player has, however many are used
    WhenBought,  // its purchase applies it; he only has some that were given to him
    Elsewhere,   // something that he does elsewhere uses it up
};

/// Items of the black market, wherever they are offered.
class ItemPurchase {
public:
    static ItemUse UseOf(const BlackMarketItem& item);
    /// Whether several are sold at once.
    static bool IsSoldTogether(const BlackMarketItem& item);

    /// So many that the player has, on himself: what they do, or the way there. `expires` says which of several chests.
    static void Use(const Ref<const BlackMarketItem>& item, int32_t count = 1, std::optional<DateTime> expires = {});
    /// Buys items. Calls `onBought` when the player has them. The question about the price closes at the deadline.
    /// A `question` replaces the usual text of that question, which then appears at any price.
    static void Buy(const Ref<const BlackMarketItem>& item, Action<> onBought, int32_t count = 1,
                    std::optional<DateTime> deadline = {}, const String& question = nullptr);
    /// The same, unless it can't be used now. Without `use` it does what it does by itself.
    static void BuyAndUse(const Ref<const BlackMarketItem>& item, Action<> use = nullptr,
                          std::optional<DateTime> deadline = {});

    /// All chests of the clan's purchases at once.
    static void OpenAllGachaChests();
    /// Shows what was in those that expired, and removes them.
    static void RemoveExpiredGachaChests();
};

}
