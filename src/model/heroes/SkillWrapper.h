#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Skill;

class SkillWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnDiscard{"Skills.OnDiscard"};
    const UserEvent<Ref<Skill>> OnChanged{"Skills.OnChanged"};

    /// Of troops of a type, in percent; in `TroopsBonuses.cpp`.
    double GetTroopsSpeedBonus(int32_t typeId) const;
};

class SkillWrapper : public SkillWrapperReadOnly {
public:
    using SkillWrapperReadOnly::SkillWrapperReadOnly;
};

}
