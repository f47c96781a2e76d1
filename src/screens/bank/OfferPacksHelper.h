#pragma once

#include "model/market/UserPromotionWrapper.h"
#include "screens/rewards/TrophyItemData.h"

namespace vantrel {

class UserReadGuard;

/// Which offers the player gets to see, and what of their prizes.
class OfferPacksHelper {
public:
    using Filter = UserPromotionWrapperReadOnly::Filter;
    using Offers = UserPromotionWrapperReadOnly::Offers;

    /// No offer with a temporary skin that the player has; of one of the bank's tabs, or of all.
    static Filter GetPromotionsFilter(const UserReadGuard& user, std::optional<int32_t> tabIndex = {},
                                      const Filter& filter = nullptr);
    /// What the bank shows, the latest first. Never absent.
    static Offers GetFilteredPromotions(const UserReadGuard& user, std::optional<int32_t> tabIndex = {});
    /// One that sells one of those items; null when there is none.
    static Ref<UserPromotionOffer> GetFilteredOfferWithBmi(const UserReadGuard& user, const List<int32_t>& itemIds,
                                                           const Filter& filter = nullptr);

    /// Leads to the bank, for a button of the market.
    static Action<int32_t> Opening(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer);

    /// By themselves or as items; all, or only those like this one.
    static int32_t GetTempSkinInPrizeCount(const Ref<const UserPrize>& prize, const TemporarySkin* skin = nullptr);

    // Packs that give a prize each day.

    /// How many were taken.
    static int32_t GetRetentionPackPrizeDay(const UserPromotionOffer& offer);
    /// The one of which most were; null for none.
    static Ref<UserPromotionOffer> GetOfferWithLatestDay(const Offers& offers);
    /// Of all days together; null without any.
    static Ref<UnitedPrize> MergeUnitedPrizes(const UserPromotionOffer& offer);

    // What of a prize isn't shown, as the player couldn't use it. For `TrophyConfiguration::Excludes`.

    static bool TrySkip(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>& item,
                        int32_t count);
    static bool TryHideExternalSlotActivator(const UserReadGuard& user, TrophyTypes type, int32_t count);
    static bool TryHideWorker(const UserReadGuard& user, TrophyTypes type);
    /// What a subscription gives is told by its own screen.
    static bool IsSubscriptionBonus(TrophyTypes type);
};

}
