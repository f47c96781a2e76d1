#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class FutureCityWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class FutureCityWrapper : public FutureCityWrapperReadOnly {
public:
    using FutureCityWrapperReadOnly::FutureCityWrapperReadOnly;
};

}
