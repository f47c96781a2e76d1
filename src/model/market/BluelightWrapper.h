#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BluelightWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class BluelightWrapper : public BluelightWrapperReadOnly {
public:
    using BluelightWrapperReadOnly::BluelightWrapperReadOnly;
};

}
