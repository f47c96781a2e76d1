#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UnitWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class UnitWrapper : public UnitWrapperReadOnly {
public:
    using UnitWrapperReadOnly::UnitWrapperReadOnly;
};

}
