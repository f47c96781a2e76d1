#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserOccupationInfo;

class OccupationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"OccupationWrapper.OnChanged"};
    const UserEvent<Ref<UserOccupationInfo>> OnUserOccupationStateChanged{"OccupationWrapper.OnUserOccupationStateChanged"};
};

class OccupationWrapper : public OccupationWrapperReadOnly {
public:
    using OccupationWrapperReadOnly::OccupationWrapperReadOnly;
};

}
