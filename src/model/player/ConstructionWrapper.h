#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ConstructionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ConstructionWrapper : public ConstructionWrapperReadOnly {
public:
    using ConstructionWrapperReadOnly::ConstructionWrapperReadOnly;
};

}
