#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserContactWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class UserContactWrapper : public UserContactWrapperReadOnly {
public:
    using UserContactWrapperReadOnly::UserContactWrapperReadOnly;
};

}
