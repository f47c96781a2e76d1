#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResourcesConversionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ResourcesConversionWrapper : public ResourcesConversionWrapperReadOnly {
public:
    using ResourcesConversionWrapperReadOnly::ResourcesConversionWrapperReadOnly;
};

}
