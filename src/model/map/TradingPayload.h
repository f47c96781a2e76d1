#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class DrawingPart;
class Resources;

/// The load of a caravan.
class TradingPayload : public Object {
    VANTREL_OBJECT(TradingPayload)
    int32_t NumberOfCaravans = 0;
    double CaravanSpeed = 0;
    Ref<vantrel::Resources> Resources;
    Ref<const vantrel::DrawingPart> DrawingPart;

    /// Returns true if both caravans have equal loads. Compares the JSON texts of the loads, which contain all members.
    bool IsEqual(const TradingPayload& other) const;
};

/// Identifies the trading offer for which a caravan was sent.
class TradingOfferPayload : public Object {
    VANTREL_OBJECT(TradingOfferPayload)
    int64_t OfferOwnerId = 0;
    int64_t OfferId = 0;
};

}
