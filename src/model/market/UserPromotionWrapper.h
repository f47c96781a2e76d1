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

/// Offers that the server makes to this player. Lists are never absent, and keep the order of the state.
class UserPromotionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using Filter = Func<bool(const UserPromotionOffer&)>;
    using Offers = List<Ref<UserPromotionOffer>>;

    const UserEvent<> OnChanged{"PromotionWrapper.OnChanged"};

    bool HasPromotions() const { return !GetPromotions().IsNullOrEmpty(); }
    /// Also those that are over.
    Offers GetPromotions() const;
    /// Null when there is none.
    Ref<UserPromotionOffer> GetOffer(int64_t offerId) const;
    /// Without free gifts.
    Offers GetActivePromotions(const Filter& filter = nullptr) const;
    Offers GetActivePromotions(PromotionOfferTypeId typeId, const Filter& filter = nullptr) const;
    /// One whose purchase the player was to be told of, and wasn't; null when there is none.
    Ref<UserPromotionOffer> GetFirstBoughtOffer() const;

    // Packs that give a prize on each of some days, beginning with day 0. They stay until the last one is taken.
    Offers GetRetentionPromotions(const Filter& filter = nullptr) const;
    Offers GetFreeRetentionPomotions(const Filter& filter = nullptr) const;
    /// One that can be bought.
    bool HasActiveRetentionPack(const Filter& filter = nullptr) const;
    bool HasActiveRetentionPackPrize() const;
    // Null when there is none.
    static Ref<UnitedPrize> GetRetentionPackCustomDayUnitedPrize(const UserPromotionOffer& offer, int32_t dayNumber);
    static Ref<UserPrize> GetRetentionPackCustomDayPrize(const UserPromotionOffer& offer, int32_t dayNumber);
    /// That which the player may take now.
    static Ref<UserPrize> GetRetentionPackCurrentDayPrize(const UserPromotionOffer& offer);
    /// How long the player has to wait for it; absent when he has it, and before he took the first one.
    std::optional<TimeSpan> GetPrizeAvailabilityTime(const Ref<UserPromotionOfferRetentionData>& retentionData,
                                                     int32_t dayNumber) const;

    // Active offers that give what the player looks for. Null or absent when there are none.
    /// By the bank's tabs, and only those that cost something.
    Ref<UserPromotionOffer> GetOfferWithBmi(const List<int32_t>& blackMarketItems,
                                            const Filter& filter = nullptr) const;
    Ref<UserPromotionOffer> GetOfferWithBmi(int32_t blackMarketItemId, const Filter& filter = nullptr) const;
    /// Also tells which item it is.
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

    // Who calls these raises `OnChanged`.
    void MarkOfferAsRead(int64_t offerId);
    /// Only as read or clicked, and only an offer that isn't over.
    void MarkOffer(int64_t offerId, PromotionOfferStateId state);
    void MarkOfferPurchaseAsRead(int64_t offerId);

    /// Today's prize of a pack, as the server gave it. With the last one the pack is over.
    void GiveRetentionPackPrize(int64_t offerId, const UserPrize& givenPrize);

    /// Asks for new offers when one of the bank has run out.
    void Refresh() override;
    /// Asks for texts and images that offers need, from time to time; at once for a new offer. Whether it did.
    bool RefreshContent(bool skipTimeoutCheck);
    void OnDataReplaced() override { RefreshContent(false); }

private:
    DateTime _lastContentRequestTime;
    const Ref<QuietRequest> _newOffersRequest = New<QuietRequest>(TimeSpan(5 * TimeSpan::TicksPerMinute));
};

}
