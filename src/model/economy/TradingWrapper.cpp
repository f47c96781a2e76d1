#include "model/economy/TradingWrapper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/economy/TradingCenter.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(TradingWrapper, TradingCenter)

bool TradingWrapper::HasData() const { return GameData().TradingCenter != nullptr; }

List<Ref<TradingOffer>> TradingWrapper::Offers() const {
    const auto& center = GameData().TradingCenter;
    return center && center->Offers ? center->Offers : List<Ref<TradingOffer>>::New();
}

bool TradingWrapper::IsTradingDateDirty() const {
    return GameData().WorldData->TradingOfferDate != AppModel::ServerTime().UtcNow().Date();
}

bool TradingWrapper::TradingOffersLimitReached() const {
    const auto& settings = *Features()->Trading;
    return HasData() && settings.TradingOfferLimitEnabled() && !IsTradingDateDirty() &&
           GameData().WorldData->TradingOffersToday >= settings.TradingOfferLimit;
}

bool TradingWrapper::TradingCapacityLimitReached() const {
    const auto& settings = *Features()->Trading;
    return HasData() && settings.TradingCapacityLimitEnabled() && !IsTradingDateDirty() &&
           GameData().WorldData->TradingCapacityToday >= settings.TradingCapacityLimit;
}

void TradingWrapper::AddOffer(const Ref<TradingOffer>& offer) {
    const auto& center = GameData().TradingCenter;
    if (!center) return;
    if (!center->Offers) center->Offers = List<Ref<TradingOffer>>::New();
    center->Offers.Add(offer);
    OnChanged.Enqueue();
}

Ref<TradingOffer> TradingWrapper::RemoveOffer(int64_t id) {
    auto offers = Offers();
    auto offer = offers.FirstOrDefault([&](const auto& each) { return each->Id == id; });
    if (offer) {
        offers.Remove(offer);
        OnChanged.Enqueue();
    }
    return offer;
}

/// The player can trade only a limited number of offers per day, and only a limited amount of resources. Counts an
/// offer for both limits. `sign` is 1, or -1 if the offer no longer counts. Offers of drawing parts are never limited.
void TradingWrapper::CountOffer(const TradingOffer& offer, int32_t sign) {
    if (offer.IsResourcesOffer()) {
        auto& data = *GameData().WorldData;
        // If the counters still contain the trades of a previous day, start again at 0.
        if (IsTradingDateDirty()) {
            data.TradingOfferDate = AppModel::ServerTime().UtcNow().Date();
            data.TradingOffersToday = 0;
            data.TradingCapacityToday = 0;
        }
        const auto& wanted = offer.SearchInfo ? offer.SearchInfo->Resources : nullptr;
        // The offered and the wanted amount can differ. The larger one counts for the limit.
        const double capacity = std::max(offer.OfferInfo->Resources->Capacity(), wanted ? wanted->Capacity() : 0);
        data.TradingOffersToday = std::max(data.TradingOffersToday + sign, 0);
        data.TradingCapacityToday = std::max(data.TradingCapacityToday + sign * capacity, 0.0);
    }
    OnChanged.Enqueue();
}

}
