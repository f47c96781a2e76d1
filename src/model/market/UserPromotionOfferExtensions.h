#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"

namespace vantrel {

class IapProduct;
class UnitedPrize;
class UserPromotionOffer;

/// How offers are shown.
class UserPromotionOfferExtensions {
public:
    /// The bank's tab.
    static int32_t GetTabIndex(const UserPromotionOffer& offer);
    /// Absent when it has no special indicator; the latest of all times when that never ends.
    static std::optional<DateTime> GetSpecialIndicatorValidTillTime(const UserPromotionOffer& offer);
    static bool ShowSpecialIndicator(const UserPromotionOffer& offer);
    static bool ShowCounterIndicator(const UserPromotionOffer& offer);
    /// Some tabs open late in the game.
    static bool IsTabAvaliableInBank(const UserPromotionOffer& offer);

    using Offers = List<Ref<UserPromotionOffer>>;
    /// As they are shown: by the server's places, then the one that ends first, then the dearest.
    static Offers GetOrdered(const Offers& offers);
    /// The first of those that weren't bought; null when there is none.
    static Ref<UserPromotionOffer> GetTopPromotion(const Offers& offers);
    /// What the store sells with it; null for a free one, and when the store doesn't have it.
    static Ref<IapProduct> GetProduct(const UserPromotionOffer& offer);
    /// What gold or topazes it holds; 0 without a prize.
    static double GetWorth(const Ref<UnitedPrize>& prize, bool inTopazes);
    /// In its currency, with all of its prizes.
    static double GetOfferTotalWorth(const UserPromotionOffer& offer);
};

}
