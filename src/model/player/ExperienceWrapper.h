#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ExperienceWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Experience.OnChanged"};
    const UserEvent<> OnLevelChanged{"Experience.OnLevelChanged"};
    /// The level before the last change, for those who are told of it.
    int32_t OldLevel = 0;
};

class ExperienceWrapper : public ExperienceWrapperReadOnly {
public:
    using ExperienceWrapperReadOnly::ExperienceWrapperReadOnly;
};

}
