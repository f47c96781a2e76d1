#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;
class WisdomSkill;

class UserWisdomSkill : public Object {
    VANTREL_OBJECT(UserWisdomSkill)
    int32_t Id = 0;

    /// Returns the configuration of this skill, or null if the configuration doesn't contain the skill.
    Ref<const WisdomSkill> Type() const;

private:
    mutable Ref<const WisdomSkill> _type;
};

class UserWisdomSkillsData : public Object {
    VANTREL_OBJECT(UserWisdomSkillsData)
    int32_t CurrentWisdomLevel = 1;
    int64_t WisdomPoints = 0;
    List<Ref<UserWisdomSkill>> ActiveWisdomSkills;

    void Update(UserEditGuard& user, const Ref<UserWisdomSkillsData>& other);
};

}
