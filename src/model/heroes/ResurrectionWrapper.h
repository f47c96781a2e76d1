#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResurrectionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ResurrectionWrapper : public ResurrectionWrapperReadOnly {
public:
    using ResurrectionWrapperReadOnly::ResurrectionWrapperReadOnly;
};

}
