#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "model/army/Unit.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/TradingCenter.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class DrawingPart;
class UserNote;

VANTREL_ENUM(OfferOrderMode, int32_t, None = 0, ByDistance = 1, ByProfit = 2, ByDistanceAndProfit = 3)

VANTREL_ENUM(OfferTypeFilter, int32_t, All = 0, Uranium = 1, Titanite = 2, Money = 3, Drawings = 4, Resources = 5)

VANTREL_ENUM(OfferSubTypeFilter, int32_t, Undefined = 0, All = 100, Acceptable = 101)

VANTREL_ENUM(OfferOwnerFilter, int32_t, Undefined = 0, All = 200, Friends = 201, Ally = 202, AllianceMate = 203,
             Mine = 401)

VANTREL_ENUM(OfferRateFilter, int32_t, All = 0, EqualOrGreaterAmount = 301)

/// The filter and the sort order for a list of trading offers.
class GetOffersDto : public Object {
    VANTREL_OBJECT(GetOffersDto)
    OfferOrderMode OrderMode{};
    int32_t FromIndex = 0;
    int64_t MinDistance = 0;
    int64_t MaxDistance = 0;
    int32_t Count = 0;
    double FromProfit = 0;
    vantrel::OfferTypeFilter OfferTypeFilter{};   // what the owners give
    vantrel::OfferTypeFilter SearchTypeFilter{};  // what the owners want
    OfferSubTypeFilter SubTypeFilter{};
    OfferOwnerFilter OwnerFilter{};
    List<int64_t> AllianceMates;
    OfferRateFilter RateFilter{};
    int64_t ResOfferedMinFilter = 0;
    int64_t ResOfferedMaxFilter = 0;
    List<Ref<DrawingPart>> DrawingPartsOfferedFilter;
    List<Ref<DrawingPart>> DrawingPartsSearchedFilter;
};

class OffersDto : public Object {
    VANTREL_OBJECT(OffersDto)
    int32_t TotalCount = 0;
    List<Ref<TradingOffer>> Offers;
    List<Ref<UserNote>> UserNotes;
    int64_t MinDistance = 0;
    int64_t MaxDistance = 0;
};

/// Loads the offers of all players, together with the public data of their owners.
class OfferGetCmd : public GameCmd<OfferGetCmd, GetOffersDto, OffersDto> {
public:
    explicit OfferGetCmd(const Ref<GetOffersDto>& query) : GameCmd("TradingOffers.GetOffers", query) {}

protected:
    void OnOk(const Ref<OffersDto>& output) override;
};

/// Adds an offer. The offered goods are removed from the player's storage at once.
class OfferAddCmd : public UserEditCmd<OfferAddCmd, TradingOffer, int64_t> {
public:
    explicit OfferAddCmd(const Ref<TradingOffer>& offer);

protected:
    void Validate(const UserReadGuard& user, const Ref<TradingOffer>& offer) override;
    void PreEdit(UserEditGuard& user, const Ref<TradingOffer>& offer) override;
    void Edit(UserEditGuard& user, const Ref<TradingOffer>& offer, const int64_t& id) override;

private:
    Ref<TradingOffer> _offer;  // the offer in the player's list
};

class AcceptOfferDto : public Object {
    VANTREL_OBJECT(AcceptOfferDto)
    Ref<TradingOffer> Offer;

    AcceptOfferDto() = default;
    explicit AcceptOfferDto(Ref<TradingOffer> offer) noexcept : Offer(std::move(offer)) {}
};

/// Accepts the offer of another player. The server creates the caravan that carries the goods, and returns it.
class OfferAcceptCmd : public UserEditCmd<OfferAcceptCmd, AcceptOfferDto, Unit> {
public:
    explicit OfferAcceptCmd(const Ref<TradingOffer>& offer)
        : UserEditCmd("TradingOffers.AcceptOffer", New<AcceptOfferDto>(offer)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<AcceptOfferDto>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<AcceptOfferDto>& input) override;
    void Edit(UserEditGuard& user, const Ref<AcceptOfferDto>& input, const Ref<Unit>& unit) override;
};

/// Removes an offer of the player. The player gets the offered goods back.
class OfferRemoveCmd : public UserEditCmd<OfferRemoveCmd, int64_t, Void> {
public:
    explicit OfferRemoveCmd(int64_t offerId) : UserEditCmd("TradingOffers.RemoveOffer", offerId) {}

protected:
    void PreEdit(UserEditGuard& user, const int64_t& offerId) override;
};

}
