#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DefenseCenterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DefenseCenter.OnChanged"};
};

class DefenseCenterWrapper : public DefenseCenterWrapperReadOnly {
public:
    using DefenseCenterWrapperReadOnly::DefenseCenterWrapperReadOnly;
};

}
