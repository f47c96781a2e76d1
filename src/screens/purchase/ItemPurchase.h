#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Ref.h"

namespace vantrel {

class BlackMarketItem;

/// The ways to use an item.
enum class ItemUse {
    Single,      // each use has its own effect, question or result
    Together,    // several can be used together, because they only add something to the player's stock
    WhenBought,  // used automatically when it is bought; the player can still own some as gifts
    Elsewhere,   // used up by an action on another screen
};

/// Buys and uses items of the black market.
class ItemPurchase {
public:
    static ItemUse UseOf(const BlackMarketItem& item);
    /// Returns true if the player can buy several pieces of this item with one tap.
    static bool IsSoldTogether(const BlackMarketItem& item);

    /// Uses items that the player owns, or opens the screen where they can be used. If the player has several chests
    /// that expire at different times, `expires` selects one of them.
    static void Use(const Ref<const BlackMarketItem>& item, int32_t count = 1, std::optional<DateTime> expires = {});
    /// Buys items. Calls `onBought` when the player has them. The popup that asks for a confirmation closes at the
    /// deadline. If `question` is set, it is the text of this popup, which is then shown even for low prices.
    static void Buy(const Ref<const BlackMarketItem>& item, Action<> onBought, int32_t count = 1,
                    std::optional<DateTime> deadline = {}, const String& question = nullptr);
    /// Buys an item and uses it immediately. `use` replaces the normal effect of the item. Does nothing if the item
    /// can't be used now.
    static void BuyAndUse(const Ref<const BlackMarketItem>& item, Action<> use = nullptr,
                          std::optional<DateTime> deadline = {});

    /// Opens all chests that the player got from purchases of the alliance.
    static void OpenAllGachaChests();
    /// Shows the content of expired chests and removes them.
    static void RemoveExpiredGachaChests();
};

}
