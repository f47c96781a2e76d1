#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class Skill;
class UserSkillData;

/// The commander's skills. Points pay for their research, one at a time.
class SkillWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnDiscard{"Skills.OnDiscard"};
    const UserEvent<Ref<Skill>> OnChanged{"Skills.OnChanged"};

    /// Points by skill, as the player chooses them on the screens.
    Dictionary<int32_t, int32_t> SkillsToDiscard = Dictionary<int32_t, int32_t>::New();

    bool HasSkillData() const;
    int32_t Points() const;
    int32_t PointDiscardsCount() const;
    /// Those that were ever begun. Never absent.
    List<Ref<Skill>> Get() const;
    /// Null when there is none.
    Ref<Skill> Get(int32_t skillTypeId) const;
    Ref<Skill> GetResearchingSkill() const;
    bool IsSkillResearching() const { return GetResearchingSkill() != nullptr; }
    bool AllSkillsResearched() const;
    /// The row of the tree to show: two above the last one with a skill.
    int32_t LastResearchedSkill() const;
    /// Each time costs more, up to the last price.
    Ref<const Resources> GetDiscardPrice() const;

    /// Of troops of a type, in percent; in `TroopsBonuses.cpp`.
    double GetTroopsSpeedBonus(int32_t typeId) const;
};

class SkillWrapper : public SkillWrapperReadOnly {
public:
    using SkillWrapperReadOnly::SkillWrapperReadOnly;

    /// The record to change. A new one has the points that the player has earned before.
    UserSkillData& Edit();
    /// Throws when the player has one of that type.
    void Add(const Ref<Skill>& skill);
    void Remove(const Ref<Skill>& skill);

private:
    int32_t GetInitialPoints() const;
};

}
