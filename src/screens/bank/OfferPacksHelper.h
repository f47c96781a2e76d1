#pragma once

#include "model/market/UserPromotionWrapper.h"
#include "screens/rewards/TrophyItemData.h"

namespace vantrel {

class UserReadGuard;

/// Selects the offers that the player can see, and filters their rewards.
class OfferPacksHelper {
public:
    using Filter = UserPromotionWrapperReadOnly::Filter;
    using Offers = UserPromotionWrapperReadOnly::Offers;

    /// Returns a filter that removes offers with a skin that the player already has. If `tabIndex` is set, only offers
    /// of this tab in the shop remain.
    static Filter GetPromotionsFilter(const UserReadGuard& user, std::optional<int32_t> tabIndex = {},
                                      const Filter& filter = nullptr);
    /// Returns the offers that the shop shows. The latest one is first. Never returns null.
    static Offers GetFilteredPromotions(const UserReadGuard& user, std::optional<int32_t> tabIndex = {});
    /// Returns an offer that contains one of these items, or null if there is none.
    static Ref<UserPromotionOffer> GetFilteredOfferWithBmi(const UserReadGuard& user, const List<int32_t>& itemIds,
                                                           const Filter& filter = nullptr);

    /// Returns a callback that opens this offer in the shop. The black market uses the callback for the button of an
    /// offer.
    static Action<int32_t> Opening(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer);

    /// Counts the skins in a reward, including those inside of items. If `skin` isn't null, counts only skins of the
    /// same type.
    static int32_t GetTempSkinInPrizeCount(const Ref<const UserPrize>& prize, const TemporarySkin* skin = nullptr);

    // Functions for packs with daily rewards.

    /// Returns how many daily rewards the player has already taken from this pack.
    static int32_t GetRetentionPackPrizeDay(const UserPromotionOffer& offer);
    /// Returns the pack with daily rewards from which the player has taken the most rewards, or null if `offers` is
    /// empty. If several packs have a reward for the player, only this pack opens automatically.
    static Ref<UserPromotionOffer> GetOfferWithLatestDay(const Offers& offers);
    /// Returns the sum of all daily rewards, or null if there are none.
    static Ref<UnitedPrize> MergeUnitedPrizes(const UserPromotionOffer& offer);

    // The following functions return true for rewards that the player couldn't use. `TrophyConfiguration::Excludes`
    // calls them to hide such rewards.

    /// Returns true if the shop hides this part of a reward.
    static bool ShopHides(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>& item,
                        int32_t count);
    static bool TryHideExternalSlotActivator(const UserReadGuard& user, TrophyTypes type, int32_t count);
    static bool TryHideWorker(const UserReadGuard& user, TrophyTypes type);
    /// Returns true for a benefit of a subscription. It is shown only on the tab with the subscriptions.
    static bool IsSubscriptionBonus(TrophyTypes type);
};

}
