#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class EffectWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class EffectWrapper : public EffectWrapperReadonly {
public:
    using EffectWrapperReadonly::EffectWrapperReadonly;
};

}
