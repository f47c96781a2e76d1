#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "net/QuietRequest.h"

namespace vantrel {

class UnitedPrize;
class UserPrize;
class UserPromotionOffer;
class UserPromotionOfferData;
class UserPromotionOfferRetentionData;
enum class PromotionOfferStateId : int32_t;
enum class PromotionOfferTypeId : int32_t;

/// Reads the offers that the server makes to this player. The returned lists are never null. They are in the order of
/// the player's state.
class UserPromotionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using Filter = Func<bool(const UserPromotionOffer&)>;
    using Offers = List<Ref<UserPromotionOffer>>;

    const UserEvent<> OnChanged{"PromotionWrapper.OnChanged"};

    bool HasPromotions() const { return !GetPromotions().IsNullOrEmpty(); }
    /// Returns all offers, including those that have ended.
    Offers GetPromotions() const;
    /// Returns the offer with this id, or null if there is none.
    Ref<UserPromotionOffer> GetOffer(int64_t offerId) const;
    /// Returns the offers that haven't ended. Leaves out free gifts.
    Offers GetActivePromotions(const Filter& filter = nullptr) const;
    Offers GetActivePromotions(PromotionOfferTypeId typeId, const Filter& filter = nullptr) const;
    /// Returns an offer that the player has bought, if the player hasn't seen the message about the purchase yet.
    /// Returns null if there is none.
    Ref<UserPromotionOffer> GetFirstBoughtOffer() const;

    // Functions for retention packs. Such a pack gives a prize on each of several days. The first day has the number 0.
    // A pack stays in the list until its last prize is taken.
    Offers GetRetentionPromotions(const Filter& filter = nullptr) const;
    Offers GetFreeRetentionPomotions(const Filter& filter = nullptr) const;
    /// Returns true if there is a retention pack that the player can buy.
    bool HasActiveRetentionPack(const Filter& filter = nullptr) const;
    bool HasActiveRetentionPackPrize() const;
    /// Returns the prize that a retention pack gives on this day. The first day is 0. Returns null if this day has no
    /// prize.
    static Ref<UnitedPrize> GetRetentionPackCustomDayUnitedPrize(const UserPromotionOffer& offer, int32_t dayNumber);
    static Ref<UserPrize> GetRetentionPackCustomDayPrize(const UserPromotionOffer& offer, int32_t dayNumber);
    /// Returns the prize that the player can take from the retention pack now.
    static Ref<UserPrize> GetRetentionPackCurrentDayPrize(const UserPromotionOffer& offer);
    /// Returns how long the player must wait for the prize of a day. The player can take one prize each day. Returns
    /// null if the player has already taken this prize, or if `retentionData` doesn't contain the list of taken prizes.
    std::optional<TimeSpan> GetPrizeAvailabilityTime(const Ref<UserPromotionOfferRetentionData>& retentionData,
                                                     int32_t dayNumber) const;

    // These functions search the active offers for items or troops that the player needs. They return null or an empty
    // value if nothing is found.
    /// Searches only offers that cost something, in the order of the bank's tabs.
    Ref<UserPromotionOffer> GetOfferWithBmi(const List<int32_t>& blackMarketItems,
                                            const Filter& filter = nullptr) const;
    Ref<UserPromotionOffer> GetOfferWithBmi(int32_t blackMarketItemId, const Filter& filter = nullptr) const;
    /// Like the other GetOfferWithBmi(), but also sets `itemId` to the item that was found.
    Ref<UserPromotionOffer> GetOfferWithBmi(const List<int32_t>& blackMarketItems, std::optional<int32_t>& itemId,
                                            const Filter& filter = nullptr) const;
    std::optional<int32_t> GetPromotionIntersectionItem(const List<int32_t>& blackMarketItems,
                                                        const Filter& filter = nullptr) const;
    std::optional<int32_t> GetFreeRetentionIntersectionItem(const List<int32_t>& blackMarketItems) const;
    Ref<UserPromotionOffer> GetPromotionIntersectionTroops(const List<int32_t>& troopsIds,
                                                           const Filter& filter = nullptr) const;
};

class UserPromotionWrapper : public UserPromotionWrapperReadOnly {
public:
    using UserPromotionWrapperReadOnly::UserPromotionWrapperReadOnly;

    // These functions don't raise `OnChanged`. The caller does that.
    void MarkOfferAsRead(int64_t offerId);
    /// Stores that the player has seen the offer (`IsRead`) or has begun to buy it (`ClickedBuy`). Ignores all other
    /// states, because only the server sets them. Does nothing if the offer has ended.
    void MarkOffer(int64_t offerId, PromotionOfferStateId state);
    void MarkOfferPurchaseAsRead(int64_t offerId);

    /// Gives the player today's prize of a retention pack, as the server has sent it. Closes the pack after its last
    /// prize.
    void GiveRetentionPackPrize(int64_t offerId, const UserPrize& givenPrize);

    /// Requests new offers if one of the bank's packages has expired.
    void Refresh() override;
    /// Requests texts and images that the offers need. Does nothing if the last request was only seconds ago, unless
    /// `skipTimeoutCheck` is true. Returns true if it has sent a request.
    bool RefreshContent(bool skipTimeoutCheck);
    void OnDataReplaced() override { RefreshContent(false); }

private:
    DateTime _lastContentRequestTime;
    const Ref<QuietRequest> _newOffersRequest = New<QuietRequest>(TimeSpan(5 * TimeSpan::TicksPerMinute));
};

}
