#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Skill;

class SkillWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnDiscard{"Skills.OnDiscard"};
    const UserEvent<Ref<Skill>> OnChanged{"Skills.OnChanged"};
};

class SkillWrapper : public SkillWrapperReadOnly {
public:
    using SkillWrapperReadOnly::SkillWrapperReadOnly;
};

}
