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

/// Something that players can buy, or use because they have it.
struct MarketOffer {
    static constexpr bool IsPlainMemory = true;

    Ref<TrophyItemData> Icon;
    String Name, Description;
    /// Of one; absent for what can't be bought.
    Ref<const Resources> Price = nullptr;
    /// When it is cheaper now.
    Ref<const Resources> OldPrice = nullptr;
    /// Of so many, where that isn't so many times the price of one.
    Func<Ref<Resources>(int32_t count)> PriceOf = nullptr;
    /// What the player would have got.
    List<Ref<TrophyItemData>> Missed = nullptr;
    /// How many the player has.
    int32_t Amount = 0;
    /// Changes with a purchase, where the amount doesn't tell.
    int64_t Purchases = 0;
    /// How many can be used or bought together.
    int32_t MinQuantity = 1, MaxQuantity = 1;
    /// When it is over, and the text that tells so.
    std::optional<DateTime> Until = {};
    const char* UntilText = "forms-blackMarket-timeLeft";

    // What the player can do; each with the quantity.
    Action<int32_t> Buy = nullptr, BuyAndUse = nullptr, Use = nullptr;
    /// Absent for the usual one.
    String UseText = nullptr;
};

/// What stands in each category of the market, and of the player's own things.
class MarketOffers {
public:
    static List<MarketOffer> Get(const UserReadGuard& user, Categories category, MarketView view,
                                 std::optional<ResourceTypeId> currency = {});
    /// One item, whether the player has it or not; nothing when there is none.
    static std::optional<MarketOffer> GetItem(const UserReadGuard& user, BlackMarketItemId id);
    /// How many of them the player can still buy today, or when there are more; "" without a limit.
    static String GetLimit(const UserReadGuard& user, Categories category);
    /// Bought with black crystals: more room for contacts, faster caravans, points for skills.
    static List<MarketOffer> GetImprovements(const UserReadGuard& user);
    /// Those looks of the base that are bought for good. Their sale ends at a time of its own.
    static int32_t CountSkinsForSale(const UserReadGuard& user);
    /// What works on the player now, and then what he could begin.
    static List<MarketOffer> GetActive(const UserReadGuard& user);
    /// Only what works now.
    static int32_t CountActive(const UserReadGuard& user);

private:
    static List<MarketOffer> GetTroops(const UserReadGuard& user, Categories category);
    /// Troops that fell and can be had back.
    static List<MarketOffer> GetLosses(const UserReadGuard& user);
    /// Looks of the base.
    static List<MarketOffer> GetSkins(const UserReadGuard& user, MarketView view);
};

}
