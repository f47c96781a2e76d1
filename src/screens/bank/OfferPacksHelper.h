#pragma once

#include "model/market/UserPromotionWrapper.h"
#include "screens/rewards/TrophyItemData.h"

namespace vantrel {

class UserReadGuard;

/// Selects the offers that the player can see, and filters their rewards.
class OfferPacksHelper {
public:
    using Filter = UserPromotionWrapper::Filter;
    using Offers = UserPromotionWrapper::Offers;

    /// Returns a filter that removes offers with a skin that the player already has. If `tabIndex` is set, it also
    /// removes the offers on other tabs of the shop. If `filter` is set, it also removes offers for which
    /// `filter` returns false.
    static Filter GetPromotionsFilter(const UserReadGuard& user, std::optional<int32_t> tabIndex = {},
                                      const Filter& filter = nullptr);
    /// Returns the offers that the shop shows on this tab, or on all tabs if `tabIndex` is null. The latest one is
    /// first. Never returns null.
    static Offers GetFilteredPromotions(const UserReadGuard& user, std::optional<int32_t> tabIndex = {});
    /// Returns an offer that contains one of these items, or null if there is none.
    static Ref<UserPromotionOffer> GetFilteredOfferWithBmi(const UserReadGuard& user, const List<int32_t>& itemIds,
                                                           const Filter& filter = nullptr);

    /// Returns a callback that opens this offer in the shop. The black market also shows such offers, and calls this
    /// when the player taps one. The callback ignores its argument, the number of items to buy.
    static Action<int32_t> Opening(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer);

    /// Counts the skins for the base in a reward. A skin can also be inside of an item. If `skin` isn't null, counts
    /// only skins that look like `skin`.
    static int32_t GetTempSkinInPrizeCount(const Ref<const UserPrize>& prize, const TemporarySkin* skin = nullptr);

    // Functions for packs with daily rewards.

    /// Returns how many daily rewards the player has already taken from this pack.
    static int32_t GetRetentionPackPrizeDay(const UserPromotionOffer& offer);
    /// Returns the pack from which the player has already taken the most daily rewards, or null if `offers` is empty.
    /// A pack with a new reward can open automatically. If there are several, this function selects the one to open.
    static Ref<UserPromotionOffer> GetOfferWithLatestDay(const Offers& offers);
    /// Returns the sum of all daily rewards, or null if there are none.
    static Ref<UnitedPrize> MergeUnitedPrizes(const UserPromotionOffer& offer);

    // The following functions return true for rewards that the player couldn't use. `TrophyConfiguration::Excludes`
    // calls them to hide such rewards.

    /// Returns true if the shop hides this part of a reward.
    static bool ShopHides(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>& item,
                          int32_t count);
    static bool IsExternalSlotActivatorHidden(const UserReadGuard& user, TrophyTypes type, int32_t count);
    static bool IsWorkerHidden(const UserReadGuard& user, TrophyTypes type);
    /// Returns true for a benefit of a subscription. It is shown only on the tab with the subscriptions.
    static bool IsSubscriptionBonus(TrophyTypes type);
};

}
