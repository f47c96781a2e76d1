#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResourceWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ResourceWrapper : public ResourceWrapperReadOnly {
public:
    using ResourceWrapperReadOnly::ResourceWrapperReadOnly;
};

}
