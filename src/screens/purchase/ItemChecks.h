#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class BlackMarketItem;
class EffectItem;
class UserReadGuard;

/// Checks whether the player can buy and use items of the black market.
class ItemChecks {
public:
    /// Calls `use` if the player can use this many items now. Otherwise shows the reason. If using the items has a
    /// disadvantage, for example because they replace an active effect, asks for a confirmation first.
    static void BeforeUse(const Ref<const BlackMarketItem>& item, int32_t count, Action<> use);
    /// Returns the question that `BeforeUse` would ask, so that the caller can show it together with the price. Returns
    /// "" if there is none, or if the question can only be shown in its own popup.
    static String FindQuestion(const BlackMarketItem& item);
    /// Returns false and shows the reason if the player can't have another item of this type.
    static bool CanBuy(const BlackMarketItem& item);
    /// Returns the reason why the player can't buy the item now, or "" if the player can buy it. Also returns "" if the
    /// player can solve the problem. `CanBuy` then shows a message with a button for this.
    static String FindObstacle(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns true if the effect doesn't come from an item but, for example, from the dragon. Items neither replace
    /// nor extend such an effect.
    static bool IsIndependentOfItems(const EffectItem& effect);
    /// Returns true if the player has reached the limit for purchases of this item.
    static bool IsSoldOut(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns false if the player already has the largest possible number of what the item contains, for example
    /// workers.
    static bool HasRoom(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns how many packs of resources the player can still buy today. Returns null if there is no limit.
    static std::optional<int32_t> GetKitsLeftToday(const UserReadGuard& user);
};

}
