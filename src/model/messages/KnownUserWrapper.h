#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class KnownUserWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class KnownUserWrapper : public KnownUserWrapperReadOnly {
public:
    using KnownUserWrapperReadOnly::KnownUserWrapperReadOnly;
};

}
