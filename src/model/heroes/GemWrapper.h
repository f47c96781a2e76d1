#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GemWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class GemWrapper : public GemWrapperReadOnly {
public:
    using GemWrapperReadOnly::GemWrapperReadOnly;
};

}
