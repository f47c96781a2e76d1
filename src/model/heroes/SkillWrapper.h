#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SkillWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class SkillWrapper : public SkillWrapperReadOnly {
public:
    using SkillWrapperReadOnly::SkillWrapperReadOnly;
};

}
