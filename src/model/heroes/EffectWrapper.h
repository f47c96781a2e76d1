#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class EffectWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnEffectsChanged{"EffectWrapper.OnChanged"};
};

class EffectWrapper : public EffectWrapperReadonly {
public:
    using EffectWrapperReadonly::EffectWrapperReadonly;
};

}
