#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "base/String.h"
#include "screens/market/BlackMarketItemsProvider.h"

namespace vantrel {

class Resources;
class TrophyItemData;
enum class BlackMarketItemId : int32_t;

/// A row of the market or of the player's items. The player can buy the item, or use it if they own it.
struct MarketOffer {
    static constexpr bool IsPlainMemory = true;

    Ref<TrophyItemData> Icon;
    String Name, Description;
    /// The price of one item. Null if the player can't buy the item.
    Ref<const Resources> Price = nullptr;
    /// The price without the discount. Null if there is no discount.
    Ref<const Resources> OldPrice = nullptr;
    /// Returns the price of several pieces. Null if the price is simply a multiple of `Price`.
    Func<Ref<Resources>(int32_t count)> PriceOf = nullptr;
    /// The content of a chest that has expired.
    List<Ref<TrophyItemData>> Missed = nullptr;
    /// The number that the player owns.
    int32_t Amount = 0;
    /// A number that changes with each purchase, for example how many troops the player has bought today. The row
    /// notices a purchase by this change, and then resets the selected quantity.
    int64_t Purchases = 0;
    /// The smallest and the largest number that the player can buy or use with one tap.
    int32_t MinQuantity = 1, MaxQuantity = 1;
    /// The time when the offer or effect ends, and the key of the text that shows this time.
    std::optional<DateTime> Until = {};
    const char* UntilText = "forms-blackMarket-timeLeft";

    // Actions of the player. They are called with the quantity. An action that isn't available is null.
    Action<int32_t> Buy = nullptr, BuyAndUse = nullptr, Use = nullptr;
    /// The label of the button. Null for the default label.
    String UseText = nullptr;
};

/// Creates the offers for each category of the market and of the player's items.
class MarketOffers {
public:
    static List<MarketOffer> Get(const UserReadGuard& user, Categories category, MarketView view,
                                 std::optional<ResourceTypeId> currency = {});
    /// Returns the offer for one item, even if the player doesn't own it. Returns null if the item doesn't exist.
    static std::optional<MarketOffer> GetItem(const UserReadGuard& user, BlackMarketItemId id);
    /// Returns a text with the number of items that the player can still buy today, or the time until more are
    /// available. Returns "" if there is no limit.
    static String GetLimit(const UserReadGuard& user, Categories category);
    /// Returns permanent improvements for black crystals, such as more contacts, faster caravans and skill points.
    static List<MarketOffer> GetImprovements(const UserReadGuard& user);
    /// Returns the number of permanent skins that are for sale now. When the sale of a skin ends, this number changes,
    /// and the market refreshes its list.
    static int32_t CountSkinsForSale(const UserReadGuard& user);
    /// Returns the active effects and temporary workers first, and then those that the player could start or hire.
    static List<MarketOffer> GetActive(const UserReadGuard& user);
    /// Returns the number of active effects. The VIP status also counts as an effect, and so does each type of worker
    /// of which the player has temporary ones.
    static int32_t CountActive(const UserReadGuard& user);

private:
    static List<MarketOffer> GetTroops(const UserReadGuard& user, Categories category);
    /// Returns lost troops that the player can get back.
    static List<MarketOffer> GetLosses(const UserReadGuard& user);
    static List<MarketOffer> GetSkins(const UserReadGuard& user, MarketView view);
};

}
