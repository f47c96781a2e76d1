#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class OccupationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class OccupationWrapper : public OccupationWrapperReadOnly {
public:
    using OccupationWrapperReadOnly::OccupationWrapperReadOnly;
};

}
