#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"

namespace vantrel {

class IapProduct;
class UnitedPrize;
class UserPromotionOffer;

/// Functions that decide how offers are shown.
class UserPromotionOfferExtensions {
public:
    /// Returns the number of the bank's tab that shows the offer.
    static int32_t GetTabIndex(const UserPromotionOffer& offer);
    /// The bank marks some offers as special. Returns when this mark disappears, or the latest possible time if the
    /// mark has no time limit. Returns an empty value if the offer has no mark.
    static std::optional<DateTime> GetSpecialIndicatorValidTillTime(const UserPromotionOffer& offer);
    static bool ShowSpecialIndicator(const UserPromotionOffer& offer);
    static bool ShowCounterIndicator(const UserPromotionOffer& offer);
    /// Returns true if the player can already open the bank's tab with this offer. Some tabs open late in the game.
    static bool IsTabAvailableInBank(const UserPromotionOffer& offer);

    using Offers = List<Ref<UserPromotionOffer>>;
    /// Sorts the offers for display: first by the position that the server has set, then by their end, and then by
    /// GetOfferTotalWorth() with the highest first.
    static Offers GetOrdered(const Offers& offers);
    /// Returns the offer that GetOrdered() places first, without the offers that were already bought. Returns null if
    /// there is none.
    static Ref<UserPromotionOffer> GetTopPromotion(const Offers& offers);
    /// Returns the store's product for the offer. Returns null if the offer is free or the store doesn't have the
    /// product.
    static Ref<IapProduct> GetProduct(const UserPromotionOffer& offer);
    /// Returns the amount of gold or topazes in the prize. Returns 0 if `prize` is null.
    static double GetWorth(const Ref<UnitedPrize>& prize, bool inTopazes);
    /// Returns how much gold or topazes the offer contains in total, depending on the currency of the offer.
    static double GetOfferTotalWorth(const UserPromotionOffer& offer);
};

}
