#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class VipWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> VipLevelChanged{"VipWrapper.VipLevelChanged"};
    const UserEvent<> VipActiveStateChanged{"VipWrapper.VipActiveStateChanged"};
};

class VipWrapper : public VipWrapperReadOnly {
public:
    using VipWrapperReadOnly::VipWrapperReadOnly;
};

}
