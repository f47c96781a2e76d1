#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class LocationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class LocationWrapper : public LocationWrapperReadOnly {
public:
    using LocationWrapperReadOnly::LocationWrapperReadOnly;
};

}
