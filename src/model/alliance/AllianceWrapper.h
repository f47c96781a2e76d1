#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class AllianceWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class AllianceWrapper : public AllianceWrapperReadOnly {
public:
    using AllianceWrapperReadOnly::AllianceWrapperReadOnly;
};

}
