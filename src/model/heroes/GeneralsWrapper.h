#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GeneralsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class GeneralsWrapper : public GeneralsWrapperReadOnly {
public:
    using GeneralsWrapperReadOnly::GeneralsWrapperReadOnly;
};

}
