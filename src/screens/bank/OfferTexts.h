#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class IapProduct;
class UserPromotionOffer;
class UserReadGuard;

/// Formats texts about offers and products of the store. All functions return "" if there is nothing to show.
class OfferTexts {
public:
    static String GetTitle(const UserPromotionOffer& offer);
    static String GetDescription(const UserPromotionOffer& offer);
    // Both functions return the name of the asset bundle with the image.
    static String GetBanner(const UserPromotionOffer& offer);
    static String GetIcon(const UserPromotionOffer& offer);
    /// Some offers show how long they are still available. Returns the end of this countdown, or null if the offer
    /// shows none. Free and bought offers, offers of topazes, and offers for which the server hides it have no
    /// countdown.
    static std::optional<DateTime> GetShownEnd(const UserPromotionOffer& offer);
    /// Returns the price, or "Free" if the billing service accepts purchases without payment. See
    /// `BillingHelper::IsStoreSimulated`.
    static String GetPrice(const Ref<IapProduct>& product);
    /// If purchases are free on this server, returns a text with the usual price. Otherwise returns "".
    static String GetPriceNote(const Ref<IapProduct>& product);
    /// Returns the old price, which is shown crossed out. It is in the currency of the store if possible. Returns "" if
    /// there is no discount or if purchases are free on this server.
    static String GetOldPrice(const Ref<IapProduct>& product);
    /// Returns the discount as text, or "" if there is none or if purchases are free on this server.
    static String GetDiscount(const Ref<IapProduct>& product);
    /// Returns a text with the points that this purchase earns in the event "Blue Light", or "" if this event isn't
    /// running.
    static String GetBlueLightPoints(const UserReadGuard& user, const Ref<IapProduct>& product);
};

}
