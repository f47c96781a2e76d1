#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class BlackMarketItem;
class UserReadGuard;
enum class Categories : int32_t;
enum class ResourceTypeId : int32_t;

/// All items, those for sale, or those that the player has.
VANTREL_ENUM(MarketView, int32_t, AllItems = 0, BuyableItems = 1, OwnItemsOnly = 2)

/// An item as the market shows it, with how many the player has of all that do the same. Of his own those are one.
struct MarketStock {
    static constexpr bool IsPlainMemory = true;

    Ref<const BlackMarketItem> Item;
    int32_t Count = 0;
    /// Of a single chest.
    std::optional<DateTime> ExpireTime = {};
};

/// Finds what belongs to each category of the market.
class BlackMarketItemsProvider {
public:
    /// `currency`: only what is sold for it.
    static List<MarketStock> GetItems(const UserReadGuard& user, Categories category, MarketView view,
                                      std::optional<ResourceTypeId> currency = {});
    /// Items that were got in different ways may do the same: for players they are one.
    static bool DoTheSame(const BlackMarketItem& a, const BlackMarketItem& b);
    /// What the player has of all that do the same as this one, and the one to use first: what was won comes later, and
    /// may not last. No item for nothing.
    static MarketStock GetOwn(const UserReadGuard& user, const BlackMarketItem& item);
    /// How many the player has, as badges show it.
    static int32_t ItemsCountByCategories(const UserReadGuard& user, Categories category);
};

}
