#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BluelightState;

class BluelightWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<BluelightState>> OnOpened{"BluelightWrapper.OnOpened"};
    const UserEvent<Ref<BluelightState>> OnChanged{"BluelightWrapper.OnChanged"};
};

class BluelightWrapper : public BluelightWrapperReadOnly {
public:
    using BluelightWrapperReadOnly::BluelightWrapperReadOnly;
};

}
