/*
 * Registers the hospital's limits, percentages and price parameters under short keys.
 */
#include "model/config/StaticHospitalData.h"

#include "base/Register.h"

namespace vantrel {

// The keys can't be derived from the names. PriceCalcRatioC1, C2 and B1 use m, n and o, but B2
// uses t, because p belongs to BlackMarketPriceResurrectionPercents.
VANTREL_TYPE(StaticHospitalData, Object,
    FIELD(TroopsResurrectionDaysLimit, "d"),
    FIELD(LossesResurrectionPercents, "l"),
    FIELD(BlackMarketPriceResurrectionPercents, "p"),
    FIELD(PriceCalcDiscountMin, "i"),
    FIELD(PriceCalcDiscountMax, "a"),
    FIELD(PriceCalcRatioA1, "q"),
    FIELD(PriceCalcRatioA2, "r"),
    FIELD(PriceCalcRatioC1, "m"),
    FIELD(PriceCalcRatioC2, "n"),
    FIELD(PriceCalcRatioB1, "o"),
    FIELD(PriceCalcRatioB2, "t"),
    FIELD(GoldMoneyForMinDiscount, "x"),
    FIELD(GoldMoneyForAverageDiscount, "y"),
    FIELD(GoldMoneyForMaxDiscount, "z"),
    FIELD(StaticDiscount, "s"),
    FIELD(HospitalHealingQueueHours, "h"))

}
