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

/// The offers that the server makes to this player. The returned lists are never null. They keep the order in
/// which the offers are stored.
class UserPromotionWrapper : public FeatureWrapper {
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
    /// Returns the offers that haven't ended, except free gifts. To get free gifts, use the overload with `typeId`.
    Offers GetActivePromotions(const Filter& filter = nullptr) const;
    Offers GetActivePromotions(PromotionOfferTypeId typeId, const Filter& filter = nullptr) const;
    /// Returns an offer that the player has bought, if the player hasn't seen the message about the purchase yet.
    /// Returns null if there is none.
    Ref<UserPromotionOffer> GetFirstBoughtOffer() const;

    // After the purchase of a retention pack, the player gets one prize a day. The days are numbered from 0.
    //
    // GetRetentionPromotions() returns the packs that the player can still buy, and the bought packs with prizes that
    // the player hasn't taken yet. GetFreeRetentionPromotions() returns only those of them that cost nothing.
    Offers GetRetentionPromotions(const Filter& filter = nullptr) const;
    Offers GetFreeRetentionPromotions(const Filter& filter = nullptr) const;
    /// Returns true if there is a retention pack that the player can buy.
    bool HasActiveRetentionPack(const Filter& filter = nullptr) const;
    bool HasActiveRetentionPackPrize() const;
    /// Returns the prize that a retention pack gives on this day, or null if there is none.
    static Ref<UnitedPrize> GetRetentionPackCustomDayUnitedPrize(const UserPromotionOffer& offer, int32_t dayNumber);
    /// Like GetRetentionPackCustomDayUnitedPrize(), but returns the sum of the two parts of the prize.
    static Ref<UserPrize> GetRetentionPackCustomDayPrize(const UserPromotionOffer& offer, int32_t dayNumber);
    /// Returns the prize that the player can take from the retention pack now. Returns null if the player hasn't bought
    /// the pack, or has already taken today's prize.
    static Ref<UserPrize> GetRetentionPackCurrentDayPrize(const UserPromotionOffer& offer);
    /// Returns how long the player must wait for the prize with the index `dayNumber`. The result is 0 or negative if
    /// the player can take the prize now. Returns an empty value if the player has already taken it, or if the list of
    /// taken prizes is missing.
    std::optional<TimeSpan> GetPrizeAvailabilityTime(const Ref<UserPromotionOfferRetentionData>& retentionData,
                                                     int32_t dayNumber) const;

    // Searches in the active offers for troops or black market items (`Bmi`) that the player needs. The results are
    // null or empty if no offer contains any of them.
    /// Returns the first offer that contains one of these items. Skips free offers. Offers in the first tab of the bank
    /// are searched first.
    Ref<UserPromotionOffer> GetOfferWithBmi(const List<int32_t>& blackMarketItems,
                                            const Filter& filter = nullptr) const;
    Ref<UserPromotionOffer> GetOfferWithBmi(int32_t blackMarketItemId, const Filter& filter = nullptr) const;
    /// Returns the first offer that contains one of these items, and sets `itemId` to this item. Unlike the other
    /// overloads, searches free offers too, and ignores the order of the tabs.
    Ref<UserPromotionOffer> GetOfferWithBmi(const List<int32_t>& blackMarketItems, std::optional<int32_t>& itemId,
                                            const Filter& filter = nullptr) const;
    std::optional<int32_t> GetPromotionIntersectionItem(const List<int32_t>& blackMarketItems,
                                                        const Filter& filter = nullptr) const;
    std::optional<int32_t> GetFreeRetentionIntersectionItem(const List<int32_t>& blackMarketItems) const;
    Ref<UserPromotionOffer> GetPromotionIntersectionTroops(const List<int32_t>& troopsIds,
                                                           const Filter& filter = nullptr) const;

    // The functions whose names begin with `Mark` don't raise `OnChanged`. The caller raises it once after all changes.
    void MarkOfferAsRead(int64_t offerId);
    /// Stores that the player has seen the offer (`IsRead`) or has begun to buy it (`ClickedBuy`). Ignores all other
    /// states, because only the server sets them. Does nothing if the offer has ended.
    void MarkOffer(int64_t offerId, PromotionOfferStateId state);
    void MarkOfferPurchaseAsRead(int64_t offerId);

    /// Gives the player today's prize of a retention pack. `givenPrize` is the prize that the server has sent. Closes
    /// the pack if this was its last prize.
    void GiveRetentionPackPrize(int64_t offerId, const UserPrize& givenPrize);

    /// Asks the server for new offers if an offer of the type `BankPackages` has ended.
    void Refresh() override;
    /// Requests the texts and images of offers that the client doesn't have yet. Returns true if it has sent a request.
    /// Usually waits some seconds between two requests, but not if `skipTimeoutCheck` is true.
    bool RefreshContent(bool skipTimeoutCheck);
    void OnDataReplaced() override { RefreshContent(false); }

private:
    DateTime _lastContentRequestTime;
    const Ref<QuietRequest> _newOffersRequest = New<QuietRequest>(TimeSpan(5 * TimeSpan::TicksPerMinute));
};

}
