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
    /// deadline. If `question` is set, it is the text of this popup, which is then shown even for low prices. If the
    /// player can't have more of them, shows the reason instead.
    static void Buy(const Ref<const BlackMarketItem>& item, Action<> onBought, int32_t count = 1,
                    std::optional<DateTime> deadline = {}, const String& question = nullptr);
    /// Buys one item and uses it immediately. If `use` is set, it is called instead of using the item in the normal
    /// way. If the item can't be bought or used now, shows the reason.
    static void BuyAndUse(const Ref<const BlackMarketItem>& item, Action<> use = nullptr,
                          std::optional<DateTime> deadline = {});

    /// When members of the alliance buy something, the player gets chests with random content ("gacha chests"). Opens
    /// all of them.
    static void OpenAllGachaChests();
    /// Removes the gacha chests that the player hasn't opened in time. Shows what they contained, but the player
    /// doesn't get it.
    static void RemoveExpiredGachaChests();
};

}
