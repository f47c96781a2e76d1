#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class VipWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class VipWrapper : public VipWrapperReadOnly {
public:
    using VipWrapperReadOnly::VipWrapperReadOnly;
};

}
