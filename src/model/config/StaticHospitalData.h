/*
 * Declares a plain set of numbers for the hospital, without any calculation.
 */
#pragma once

#include <cstdint>

#include "base/Object.h"

namespace vantrel {

/// The conditions and prices for the resurrection of lost troops in the hospital.
class StaticHospitalData : public Object {
    // Every number starts at 0, so a field that was not loaded looks the same as one configured as
    // 0.
    VANTREL_OBJECT(StaticHospitalData)
    double TroopsResurrectionDaysLimit = 0;
    // An integer can hold 12 or 13 percent, but not 12.5.
    int32_t LossesResurrectionPercents = 0;
    int32_t BlackMarketPriceResurrectionPercents = 0;
    int32_t PriceCalcDiscountMin = 0;
    int32_t PriceCalcDiscountMax = 0;
    int32_t PriceCalcRatioA1 = 0;
    int32_t PriceCalcRatioA2 = 0;
    int32_t PriceCalcRatioC1 = 0;
    int32_t PriceCalcRatioC2 = 0;
    int32_t PriceCalcRatioB1 = 0;
    int32_t PriceCalcRatioB2 = 0;
    int32_t GoldMoneyForMinDiscount = 0;
    int32_t GoldMoneyForAverageDiscount = 0;
    int32_t GoldMoneyForMaxDiscount = 0;
    int32_t StaticDiscount = 0;
    double HospitalHealingQueueHours = 0;
};

}
