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
    /// "" if there is none. Also returns "" if an active effect would be replaced, because this question has its own
    /// popup, which compares the two items.
    static String FindQuestion(const BlackMarketItem& item);
    /// Returns true if the player can buy the item now. Otherwise shows the reason. If the player can solve the
    /// problem, for example by buying slots, the message has a button for this.
    static bool CanBuy(const BlackMarketItem& item);
    /// Returns the reason why the player can't buy the item now, or "" if there is none. Also returns "" if the player
    /// can solve the problem. The item then stays for sale, and `CanBuy` offers the solution when the player taps it.
    static String FindObstacle(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns true if items neither replace nor extend this effect, because it comes from another source, for example
    /// from the player's dragon.
    static bool IsIndependentOfItems(const EffectItem& effect);
    /// Returns true if the player has reached the limit for purchases of this item.
    static bool IsSoldOut(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns true if the player can still take what the item contains. For example, the player can have only a
    /// limited number of workers. Always returns true for items without such a limit.
    static bool HasRoom(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns how many packs of resources the player can still buy today. Returns null if there is no limit.
    static std::optional<int32_t> GetKitsLeftToday(const UserReadGuard& user);
};

}
