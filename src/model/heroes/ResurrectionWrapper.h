#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResurrectionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnLossesChanged{"Resurrection.OnLoosesChanged"};
};

class ResurrectionWrapper : public ResurrectionWrapperReadOnly {
public:
    using ResurrectionWrapperReadOnly::ResurrectionWrapperReadOnly;
};

}
