#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class CyborgsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class CyborgsWrapper : public CyborgsWrapperReadOnly {
public:
    using CyborgsWrapperReadOnly::CyborgsWrapperReadOnly;
};

}
