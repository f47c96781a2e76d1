#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class MapPos;
class TradingPayload;
class UserEditGuard;

class TradingOffer : public Object {
    VANTREL_OBJECT(TradingOffer)
    int64_t Id = 0;  // 0 until the server has answered
    int64_t UserId = 0;
    Ref<TradingPayload> OfferInfo;  // what the owner gives
    Ref<TradingPayload> SearchInfo;  // what the owner wants in return
    Ref<vantrel::MapPos> MapPos;  // position of the owner's base
    double Speed = 0;  // speed of the owner's caravans
    std::optional<DateTime> TimeRaw;
    double ProfitRatio = 0;  // the offered amount divided by the wanted amount

    /// Returns the time of the offer. Old offers have no time, so the result is then the day when trading was
    /// introduced.
    DateTime Time() const;
    void SetTime(DateTime time) { TimeRaw = time; }
    bool IsResourcesOffer() const;
};

/// The player's own open offers.
class TradingCenter : public Object {
    VANTREL_OBJECT(TradingCenter)
    List<Ref<TradingOffer>> Offers;

    void Update(UserEditGuard& user, const Ref<TradingCenter>& other);
};

}
