#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ExternalBuildingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ExternalBuildingsWrapper : public ExternalBuildingsWrapperReadOnly {
public:
    using ExternalBuildingsWrapperReadOnly::ExternalBuildingsWrapperReadOnly;
};

}
