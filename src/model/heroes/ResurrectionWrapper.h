#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResurrectionKit;

class ResurrectionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnLossesChanged{"Resurrection.OnLoosesChanged"};
};

class ResurrectionWrapper : public ResurrectionWrapperReadOnly {
public:
    using ResurrectionWrapperReadOnly::ResurrectionWrapperReadOnly;

    /// False when it wasn't there.
    bool Remove(const Ref<ResurrectionKit>& kit);
};

}
