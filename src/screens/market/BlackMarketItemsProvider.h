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

/// Selects all items, items for sale, or items that the player owns.
VANTREL_ENUM(MarketView, int32_t, AllItems = 0, BuyableItems = 1, OwnItemsOnly = 2)

/// An item in the market, with the number that the player owns. Items with the same effect are counted together.
struct MarketStock {
    static constexpr bool IsPlainMemory = true;

    Ref<const BlackMarketItem> Item;
    int32_t Count = 0;
    /// The time when the item expires. Only set for chests, because each chest has its own row.
    std::optional<DateTime> ExpireTime = {};
};

/// Finds the items of each category.
class BlackMarketItemsProvider {
public:
    /// Returns the items of a category. If `currency` is set and `view` is `BuyableItems`, returns only items that are
    /// sold for this currency.
    static List<MarketStock> GetItems(const UserReadGuard& user, Categories category, MarketView view,
                                      std::optional<ResourceTypeId> currency = {});
    /// Returns true if two items have the same effect. Players see them as one item, even if they come from different
    /// sources.
    static bool DoTheSame(const BlackMarketItem& a, const BlackMarketItem& b);
    /// Returns how many items with the same effect as `item` the player owns, and which of them to use first. Won items
    /// are used first because they may expire. The item is null if the player has none.
    static MarketStock GetOwn(const UserReadGuard& user, const BlackMarketItem& item);
    /// Returns the number of items that the player owns in this category.
    static int32_t ItemsCountByCategories(const UserReadGuard& user, Categories category);
};

}
