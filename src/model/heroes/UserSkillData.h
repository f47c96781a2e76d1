#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class ConstructionObjInfo;
class SkillType;
class UserEditGuard;

/// A skill of the player. It is added when the player starts the research of its first level.
class Skill : public Object {
    VANTREL_OBJECT(Skill)
    int32_t TypeId = 0;
    Ref<ConstructionObjInfo> ConstructionInfo;

    int32_t Level() const;
    bool IsMaxLevel() const;
    /// Returns the configuration of this skill, or null if the configuration doesn't contain the skill.
    Ref<const vantrel::SkillType> SkillType() const;
    void Update(UserEditGuard& user, const Ref<Skill>& other);

private:
    mutable Ref<const vantrel::SkillType> _type;
};

class UserSkillData : public Object {
    VANTREL_OBJECT(UserSkillData)
    List<Ref<Skill>> Skills;
    int32_t SkillPoints = 0;
    int32_t PointDiscardsCount = 0;

    void Update(UserEditGuard& user, const Ref<UserSkillData>& other);
};

}
