#pragma once

#include <cstdint>

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class FutureCityWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// The player has opened it.
    bool FutureCityAvailable() const;
    /// What researched technologies take off the price of bringing such troops back, as a part of 1.
    double GetResurrectionPriceDiscountPercent(int32_t troopsTypeId) const;
};

class FutureCityWrapper : public FutureCityWrapperReadOnly {
public:
    using FutureCityWrapperReadOnly::FutureCityWrapperReadOnly;
};

}
