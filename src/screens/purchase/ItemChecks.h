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
    /// "" if there is none, or if the question needs its own popup, because it has other buttons or shows the items.
    static String FindQuestion(const BlackMarketItem& item);
    /// Returns false and shows the reason if the player can't have another item of this type.
    static bool CanBuy(const BlackMarketItem& item);
    /// Returns the reason why the player can't buy the item now. Returns "" if the player can buy it. Also returns ""
    /// if there is a solution, because `CanBuy` then shows the problem with a button that solves it.
    static String FindObstacle(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns true if the effect comes from another source, so that an item neither replaces nor extends it.
    static bool IsIndependentOfItems(const EffectItem& effect);
    /// Returns true if the player has reached the limit for purchases of this item.
    static bool IsSoldOut(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns false if the item gives something of which the player already has the largest possible number.
    static bool HasRoom(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns how many packs of resources the player can still buy today. Returns null if there is no limit.
    static std::optional<int32_t> GetKitsLeftToday(const UserReadGuard& user);
};

}
