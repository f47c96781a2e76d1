#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DragonWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class DragonWrapper : public DragonWrapperReadOnly {
public:
    using DragonWrapperReadOnly::DragonWrapperReadOnly;
};

}
