#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GiftsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class GiftsWrapper : public GiftsWrapperReadOnly {
public:
    using GiftsWrapperReadOnly::GiftsWrapperReadOnly;
};

}
