#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class VipSupportWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChange{"VipSupport.OnChange"};
};

class VipSupportWrapper : public VipSupportWrapperReadOnly {
public:
    using VipSupportWrapperReadOnly::VipSupportWrapperReadOnly;
};

}
