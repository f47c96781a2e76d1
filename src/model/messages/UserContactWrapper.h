#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserContactWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"UserContact.OnChanged"};
};

class UserContactWrapper : public UserContactWrapperReadOnly {
public:
    using UserContactWrapperReadOnly::UserContactWrapperReadOnly;
};

}
