/*
 * Registers the types for troop sales, favorite user boosts and group limits, and calculates the
 * smallest troop purchase.
 */
#include "model/market/BlackMarketTroopsType.h"

#include <algorithm>

#include "base/Register.h"
#include "model/army/TroopsTypeId.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(BlackMarketTroopsType, Object,
    FIELD(TroopsTypeId, "t"),
    FIELD(MinCount, "m"),
    FIELD(MaxCount, "c"),
    FIELD(Price, "p"),
    FIELD(SaleToDateTime, "s"),
    FIELD(SaleProhibited, "h"))

VANTREL_TYPE(ExtraFavoriteUsersBoostType, Object,
    FIELD(TypeId, "i"),
    FIELD(Price, "r"),
    FIELD(BoostValue, "b"))

VANTREL_TYPE(PurchaseBlackMarketItemGroupLimit, Object,
    FIELD(TotalLimit, "l"),
    FIELD(BlackMarketItemIds, "i"),
    FIELD(EffectTypeIds, "e"),
    FIELD(From, "f"),
    FIELD(To, "t"),
    FIELD(Level, "u"))

int32_t BlackMarketTroopsType::LeastCount() const {
    // MinCount is ignored for these troops.
    constexpr int32_t Pack = 3;  // these troops are sold only in packs of this size
    // For other troops, the result is at least 1: a MinCount of 0 gives 1, and 5 gives 5. The cast
    // gives std::max two arguments of the same type.
    return TroopsTypeId == TroopsTypeId::SpecialForcesInfantryUnit5 ? Pack
                                                                    : std::max(static_cast<int32_t>(MinCount), 1);
}

}
