#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DrawingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class DrawingWrapper : public DrawingWrapperReadOnly {
public:
    using DrawingWrapperReadOnly::DrawingWrapperReadOnly;
};

}
