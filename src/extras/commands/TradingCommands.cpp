#include "extras/commands/TradingCommands.h"

#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/TradingWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNoteManager.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(GetOffersDto, Object,
    FIELD(OrderMode, "p"),
    FIELD(FromIndex, "i"),
    FIELD(MinDistance, "m"),
    FIELD(MaxDistance, "r"),
    FIELD(Count, "c"),
    FIELD(FromProfit, "z"),
    FIELD(OfferTypeFilter, "f"),
    FIELD(SearchTypeFilter, "t"),
    FIELD(SubTypeFilter, "s"),
    FIELD(OwnerFilter, "o"),
    FIELD(AllianceMates, "a"),
    FIELD(RateFilter, "e"),
    FIELD(ResOfferedMinFilter, "n"),
    FIELD(ResOfferedMaxFilter, "x"),
    FIELD(DrawingPartsOfferedFilter, "d"),
    FIELD(DrawingPartsSearchedFilter, "g"))

VANTREL_TYPE(OffersDto, Object,
    FIELD(TotalCount, "c"),
    FIELD(Offers, "o"),
    FIELD(UserNotes, "n"),
    FIELD(MinDistance, "l"),
    FIELD(MaxDistance, "g"))

VANTREL_TYPE(AcceptOfferDto, Object,
    FIELD(Offer, "o"))

void OfferGetCmd::OnOk(const Ref<OffersDto>& output) {
    if (output) AppModel::UserNotes().Update(output->UserNotes);
}

/// A player can trade only a certain number of times per day, and only a certain amount of resources. Throws if the
/// player has reached one of these limits, or if this offer alone is larger than the daily amount. Checks nothing on
/// the first trade of a day, because the counters then still contain the trades of a previous day. So this trade can
/// even be larger than the daily amount.
static void RequireLimits(const UserReadGuard& user, const TradingOffer& offer) {
    const bool isFirstTradeToday = user.Trading().IsTradingDateDirty();
    if (isFirstTradeToday) return;
    const auto& settings = *Features()->Trading;
    if (user.Trading().TradingOffersLimitReached())
        throw ClientLogicException(ErrorCode::Trading_OfferDailyLimitReached,
                                   "Trading offer accept daily limit reached.");
    const auto isTooMuch = [&](const Ref<TradingPayload>& payload) {
        return settings.TradingCapacityLimitEnabled() && payload && payload->Resources &&
               payload->Resources->Capacity() > settings.TradingCapacityLimit;
    };
    if (isTooMuch(offer.OfferInfo) || isTooMuch(offer.SearchInfo) || user.Trading().TradingCapacityLimitReached())
        throw ClientLogicException(ErrorCode::Trading_CapacityDailyLimitReached,
                                   "Trading capacity daily limit reached.");
}

/// Checks the resources on one side of an offer. They must be of a single kind, must not be negative, and must fit into
/// the caravans of a player. Otherwise throws an exception with `message`. Does nothing if `resources` is null, because
/// the offer is then about drawings.
static void RequireCargo(const Ref<Resources>& resources, const char* message) {
    if (!resources) return;
    const auto configuration = StaticData::Current();
    // The goods must fit into the caravans of one trade. Usually a trade can use several caravans. With the setting
    // `MovingUnitCountLimit`, it can use only one.
    const int32_t caravans = Features()->Unit->MovingUnitCountLimit ? 1 : configuration->MaxCaravanQuantity();
    const bool isNegative = resources->IsNegative() ||  // ignores money and gold
                            resources->Money < 0 || resources->GoldMoney < 0;
    if (isNegative || resources->MoreThenOneResource() ||
        resources->Capacity() > configuration->MaxCaravanCapacity() * caravans)
        throw ClientLogicException(ErrorCode::Trading_InvalidOffer, message);
}

/// Checks an exchange of resources. Both sides of the offer must contain different resources, and neither side can have
/// more than twice the amount of the other. The player must also own the resources that the player gives away
/// (`given`). `given` is the same as `offered` if the player makes the offer, and the same as `wanted` if the player
/// accepts it.
static void RequireResources(const UserReadGuard& user, const Ref<Resources>& given, const Resources& offered,
                             const Resources& wanted) {
    const auto isOnBothSides = [&](double Resources::*resource) {
        return offered.*resource > 0 && wanted.*resource > 0;
    };
    if (isOnBothSides(&Resources::Money) || isOnBothSides(&Resources::Titanite) || isOnBothSides(&Resources::Uranium))
        throw ClientLogicException(ErrorCode::Trading_SameResourcesOffered, "Can't exchange same resources.");
    const double rate = offered.Capacity() / wanted.Capacity();
    constexpr double MinRate = 0.5, MaxRate = 2;
    const bool isFairRate = rate >= MinRate && rate <= MaxRate;  // also false if both sides are empty (0 / 0)
    if (!isFairRate) throw ClientLogicException(ErrorCode::Trading_InvalidExchangeRate, "Invalid exchange rate.");
    if (!user.Resources().IsEnough(given))
        throw ClientLogicException(ErrorCode::Generic_NotEnoughResources, "Not enough resources");
}

/// Checks an exchange of parts of drawings. Both parts must be different, and the player must own the part that the
/// player gives away.
static void RequireDrawing(const UserReadGuard& user, const DrawingPart& given, const DrawingPart& offered,
                           const DrawingPart& wanted) {
    if (offered.TypeId == wanted.TypeId && offered.Part == wanted.Part)
        throw ClientLogicException(ErrorCode::Trading_SameDrawingsOffered, "Can't exchange same drawings.");
    const auto drawing = user.Drawings().GetDrawing(given.TypeId);
    const auto& parts = drawing ? drawing->DrawingInfo->DrawingParts : nullptr;
    if (!parts || given.Part < 0 || given.Part >= parts.Count() || parts[given.Part] < 1)
        throw ClientLogicException(ErrorCode::Drawing_NotFound, "Drawing not found.");
}

/// Checks an offer that the player makes or accepts. The offer exchanges either resources for resources, or a part of a
/// drawing for another part. `given` is what this player gives away.
static void RequireOffer(const UserReadGuard& user, const TradingOffer& offer, const Ref<TradingPayload>& given) {
    const ClientLogicException invalid(ErrorCode::Trading_InvalidOffer, "Invalid offer format");
    if (!offer.OfferInfo || !offer.SearchInfo) throw invalid;
    const auto& offered = *offer.OfferInfo;
    const auto& wanted = *offer.SearchInfo;
    if (offered.Resources) RequireLimits(user, offer);
    RequireCargo(offered.Resources, "Invalid resource offer info.");
    RequireCargo(wanted.Resources, "Invalid resource search info.");
    if (user.Units().GetCaravanUsage(*given) > user.Units().GetFreeCaravansCount())
        throw ClientLogicException(ErrorCode::Trading_NotEnoughCaravans, "Not enough caravans.");
    // Both sides must contain the same kind of goods. Resources can't be exchanged for a part of a drawing.
    const bool isMixed = static_cast<bool>(offered.Resources) != static_cast<bool>(wanted.Resources) ||
                         static_cast<bool>(offered.DrawingPart) != static_cast<bool>(wanted.DrawingPart);
    const bool isEmpty = !offered.Resources && !offered.DrawingPart;
    if (isMixed || isEmpty) throw invalid;
    if (given->Resources) RequireResources(user, given->Resources, *offered.Resources, *wanted.Resources);
    if (given->DrawingPart) RequireDrawing(user, *given->DrawingPart, *offered.DrawingPart, *wanted.DrawingPart);
}

static bool IsTradable(const DrawingPart& part) {
    const auto type = StaticData::GetObjectType(part.TypeId);
    return type && type->DrawingInfo && type->DrawingInfo->IsBlockedForTrade != true;
}

/// Creates a caravan with the goods of an offer. The caravan never leaves the base. It is only used to remove the goods
/// from the player's storage, or to add them again.
static Ref<Unit> MakeCaravan(const UserReadGuard& user, const TradingOffer& offer) {
    auto caravan = New<Unit>();
    caravan->OwnerUserId = user.Id();
    caravan->TradingPayload = offer.OfferInfo;
    return caravan;
}

/// Adds an offer to the player's list, and removes the offered goods from the player's storage.
static void Open(UserEditGuard& user, const Ref<TradingOffer>& offer) {
    user.Trading().AddOffer(offer);
    user.Trading().IncTradingOffersToday(*offer);
    user.Units().Load(*MakeCaravan(user, *offer), nullptr);
}

/// Gives the goods of a removed offer back to the player. The offer no longer counts for the daily limits.
static void ReturnGoods(UserEditGuard& user, const TradingOffer& offer) {
    user.Trading().DecTradingOffersToday(offer);
    user.Units().Unload(*MakeCaravan(user, offer));
}

OfferAddCmd::OfferAddCmd(const Ref<TradingOffer>& offer) : UserEditCmd("TradingOffers.AddOffer", offer) {
    Request()->Value->UserId = AppModel::ReadUser().Id();
}

void OfferAddCmd::Validate(const UserReadGuard& user, const Ref<TradingOffer>& offer) {
    RequireOffer(user, *offer, offer->OfferInfo);
    const auto& offered = offer->OfferInfo->DrawingPart;
    if (offered && !(IsTradable(*offered) && IsTradable(*offer->SearchInfo->DrawingPart)))
        throw ClientLogicException(ErrorCode::Trading_DrawingIsNotTradable, "Drawings are blocked for trading.");
}

/// Adds the offer to the player's list before the server has answered. The offered goods leave the player's storage at
/// once. Other players see the offer when the server has accepted it.
void OfferAddCmd::PreEdit(UserEditGuard& user, const Ref<TradingOffer>& offer) {
    _offer = New<TradingOffer>();
    _offer->UserId = offer->UserId;
    // The request sends `offer`, and must contain the number of caravans. Open() computes this number and stores it in
    // `_offer->OfferInfo`. So use the same `OfferInfo` object in both offers.
    _offer->OfferInfo = offer->OfferInfo;
    _offer->SearchInfo = offer->SearchInfo;
    _offer->TimeRaw = user.Normalization().Time();
    _offer->MapPos = user.MapPos();
    _offer->Speed = user.Units().CaravanSpeed();
    _offer->ProfitRatio = 1;  // how much others get for each unit that they pay
    if (offer->IsResourcesOffer()) {
        const double ratio = offer->OfferInfo->Resources->Capacity() / offer->SearchInfo->Resources->Capacity();
        _offer->ProfitRatio = std::round(ratio * 10) / 10;  // one decimal place
    }
    Open(user, _offer);
    AddUndo([offer = _offer](UserEditGuard& user) {
        user.Trading().RemoveOffer(offer->Id);
        ReturnGoods(user, *offer);
    });
}

void OfferAddCmd::Edit(UserEditGuard& user, const Ref<TradingOffer>&, const int64_t& id) {
    _offer->Id = id;
    _offer->SetTime(AppModel::ServerTime().UtcNow());
    user.Trading().OnChanged.Enqueue();
}

/// Checks if the player can accept the offer of another player. Offers become invalid after some days.
void OfferAcceptCmd::Validate(const UserReadGuard& user, const Ref<AcceptOfferDto>& input) {
    const auto& offer = *input->Offer;
    if (offer.UserId == user.Id()) throw ClientLogicException("You cannot accept your own offer.");
    const auto timeout = TimeSpan::FromDays(Features()->Trading->OfferObsoleteTimeoutDays);
    if (AppModel::ServerTime().UtcNow() - offer.Time() > timeout)
        throw ClientLogicException(ErrorCode::Trading_OfferIsObsolete, "Offer can't be accepted since it's obsolete.");
    RequireOffer(user, offer, offer.SearchInfo);
}

void OfferAcceptCmd::PreEdit(UserEditGuard& user, const Ref<AcceptOfferDto>& input) {
    user.Trading().IncTradingOffersToday(*input->Offer);
    AddUndo([offer = input->Offer](UserEditGuard& user) { user.Trading().DecTradingOffersToday(*offer); });
}

void OfferAcceptCmd::Edit(UserEditGuard& user, const Ref<AcceptOfferDto>&, const Ref<Unit>& unit) {
    if (unit->OwnerUserId == user.Id() && unit->StateMovingForward) user.Units().Load(*unit, nullptr);
    user.Units().Add(unit);
}

/// Removes the player's trading offer before the server has answered, and gives the offered resources back.
void OfferRemoveCmd::PreEdit(UserEditGuard& user, const int64_t& offerId) {
    const auto offer = user.Trading().RemoveOffer(offerId);
    if (!offer) return;
    ReturnGoods(user, *offer);
    AddUndo([offer](UserEditGuard& user) { Open(user, offer); });
}

}
