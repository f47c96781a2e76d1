#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResourcesConversionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ResourcesConversionJobChanged{"ResourcesConversionJob.ResourcesConversionJobChanged"};
};

class ResourcesConversionWrapper : public ResourcesConversionWrapperReadOnly {
public:
    using ResourcesConversionWrapperReadOnly::ResourcesConversionWrapperReadOnly;
};

}
