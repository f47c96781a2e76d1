#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class StatsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class StatsWrapper : public StatsWrapperReadOnly {
public:
    using StatsWrapperReadOnly::StatsWrapperReadOnly;
};

}
