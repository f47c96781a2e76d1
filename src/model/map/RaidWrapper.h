#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class RaidWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class RaidWrapper : public RaidWrapperReadOnly {
public:
    using RaidWrapperReadOnly::RaidWrapperReadOnly;
};

}
