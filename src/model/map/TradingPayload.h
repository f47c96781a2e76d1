#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class DrawingPart;
class Resources;

/// What a caravan carries, or would.
class TradingPayload : public Object {
    VANTREL_OBJECT(TradingPayload)
    int32_t NumberOfCaravans = 0;
    double CaravanSpeed = 0;
    Ref<vantrel::Resources> Resources;
    Ref<const vantrel::DrawingPart> DrawingPart;

    /// The same on the wire.
    bool IsEqual(const TradingPayload& other) const;
};

/// The trading offer that a caravan serves.
class TradingOfferPayload : public Object {
    VANTREL_OBJECT(TradingOfferPayload)
    int64_t OfferOwnerId = 0;
    int64_t OfferId = 0;
};

}
