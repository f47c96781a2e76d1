#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class NormalizationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class NormalizationWrapper : public NormalizationWrapperReadOnly {
public:
    using NormalizationWrapperReadOnly::NormalizationWrapperReadOnly;
};

}
