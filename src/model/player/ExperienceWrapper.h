#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ExperienceWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ExperienceWrapper : public ExperienceWrapperReadOnly {
public:
    using ExperienceWrapperReadOnly::ExperienceWrapperReadOnly;
};

}
