/*
 * Registers the serialized fields of trading offers and of the player's offer list, and updates
 * that list from another copy, with the offer's Id as the key.
 */
#include "model/economy/TradingCenter.h"

#include "base/Register.h"
#include "model/economy/TradingWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(TradingOffer, Object,
    FIELD(Id, "i"),
    FIELD(UserId, "u"),
    FIELD(OfferInfo, "o"),
    FIELD(SearchInfo, "s"),
    FIELD(MapPos, "m"),
    FIELD(Speed, "e"),
    FIELD(TimeRaw, "t"),
    FIELD(ProfitRatio, "p"))

VANTREL_TYPE(TradingCenter, Object,
    FIELD(Offers, "o"))

DateTime TradingOffer::Time() const { return TimeRaw ? *TimeRaw : DateTime(2011, 3, 11); }
bool TradingOffer::IsResourcesOffer() const { return OfferInfo && OfferInfo->Resources; }

void TradingCenter::Update(UserEditGuard& user, const Ref<TradingCenter>& other) {
    UpdatableUtils::UpdateAll(user, Offers, other->Offers, &TradingOffer::Id);
    // Enqueued once per update, even if no offer changed, so listeners should read the whole list
    // again.
    user.Trading().OnChanged.Enqueue();
}

}
