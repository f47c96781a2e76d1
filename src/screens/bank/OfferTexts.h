#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class IapProduct;
class UserPromotionOffer;
class UserReadGuard;

/// What all screens tell about an offer and what the store sells with it. "" for what there isn't.
class OfferTexts {
public:
    static String GetTitle(const UserPromotionOffer& offer);
    static String GetDescription(const UserPromotionOffer& offer);
    // The bundles with its images, as far as there are any.
    static String GetBanner(const UserPromotionOffer& offer);
    static String GetIcon(const UserPromotionOffer& offer);
    /// When it ends, if the player is to know.
    static std::optional<DateTime> GetShownEnd(const UserPromotionOffer& offer);
    static String GetPrice(const Ref<IapProduct>& product);
    /// That it costs nothing, whatever the price, where that is so.
    static String GetPriceNote();
    /// The one that is crossed out, in the store's currency where possible.
    static String GetOldPrice(const Ref<IapProduct>& product);
    static String GetDiscount(const Ref<IapProduct>& product);
    /// What buying it brings in the event that runs.
    static String GetBlueLightPoints(const UserReadGuard& user, const Ref<IapProduct>& product);
};

}
