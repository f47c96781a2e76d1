/*
 * Registers the fields of both caravan payload types under one-letter JSON keys, and compares two
 * loads through the JSON text which that registration gives them.
 */
#include "model/map/TradingPayload.h"

#include "base/Register.h"
#include "json/JsonMain.h"
#include "model/economy/DrawingPart.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(TradingPayload, Object,
    FIELD(NumberOfCaravans, "c"),
    FIELD(CaravanSpeed, "s"),
    FIELD(Resources, "r"),
    FIELD(DrawingPart, "d"))

VANTREL_TYPE(TradingOfferPayload, Object,
    FIELD(OfferOwnerId, "i"),
    FIELD(OfferId, "o"))

bool TradingPayload::IsEqual(const TradingPayload& other) const {
    return JsonCore::SerializeStr(this) == JsonCore::SerializeStr(&other);
}

}
