#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class EffectWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnEffectsChanged{"EffectWrapper.OnChanged"};

protected:
    bool AdditionalEffectsIsDirty = true;
};

class EffectWrapper : public EffectWrapperReadonly {
public:
    using EffectWrapperReadonly::EffectWrapperReadonly;

    /// After every change of the construction data's boosts, which are effects too.
    void MarkAsDirtyAdditionalEffects() {
        AdditionalEffectsIsDirty = true;
        OnEffectsChanged.Enqueue();
    }
};

}
