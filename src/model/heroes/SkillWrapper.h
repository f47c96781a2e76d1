#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class Skill;
class UserSkillData;

/// The player's skills. The research of a skill's next level costs a skill point. Only one skill can be
/// researched at a time.
class SkillWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnDiscard{"Skills.OnDiscard"};
    const UserEvent<Ref<Skill>> OnChanged{"Skills.OnChanged"};

    /// The number of points that the player wants to take out of each skill, by skill type. The player selects them on
    /// the screen.
    Dictionary<int32_t, int32_t> SkillsToDiscard = Dictionary<int32_t, int32_t>::New();

    bool HasSkillData() const;
    int32_t Points() const;
    int32_t PointDiscardsCount() const;
    /// Returns the skills whose research was ever started. Never null.
    List<Ref<Skill>> Get() const;
    /// Returns the player's skill of this type, or null if its research was never started.
    Ref<Skill> Get(int32_t skillTypeId) const;
    Ref<Skill> GetResearchingSkill() const;
    bool IsSkillResearching() const { return GetResearchingSkill() != nullptr; }
    bool AllSkillsResearched() const;
    /// Returns the first row of the skill tree that the screen should show. This is two rows above the last row with a
    /// researched skill.
    int32_t GetFirstShownRow() const;
    /// Returns the price for taking skill points out of skills. The price rises each time, up to a limit.
    Ref<const Resources> GetDiscardPrice() const;

    /// Returns by how many percent the player's skills make troops of this type faster on the map. The code is in
    /// `TroopsBonuses.cpp`, like that of the other bonuses for troops.
    double GetTroopsSpeedBonus(int32_t typeId) const;

    /// Returns the player's skill data for changes. If it is missing, creates it with the points that the player has
    /// earned so far.
    UserSkillData& Edit();
    /// Adds a skill to the player's skills. Throws if the player already has a skill of this type.
    void Add(const Ref<Skill>& skill);
    void Remove(const Ref<Skill>& skill);

private:
    int32_t GetInitialPoints() const;
};

}
