#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DragonWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DragonWrapper.OnChanged"};
};

class DragonWrapper : public DragonWrapperReadOnly {
public:
    using DragonWrapperReadOnly::DragonWrapperReadOnly;
};

}
