#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class VipSupportWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class VipSupportWrapper : public VipSupportWrapperReadOnly {
public:
    using VipSupportWrapperReadOnly::VipSupportWrapperReadOnly;
};

}
