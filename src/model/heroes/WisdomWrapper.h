#pragma once

#include <cstdint>
#include <initializer_list>

#include "base/Action.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObjectType;
class UserEditGuard;
class UserWisdomSkill;
class UserWisdomSkillsData;
enum class WisdomSkillBonusType : int32_t;

class WisdomWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"WisdomWrapper.OnChanged"};

    int32_t Level() const;
    int64_t Points() const;
    /// Returns the player's active skills. Never null.
    List<Ref<UserWisdomSkill>> ActiveSkills() const;
    bool IsSkillActive(int32_t id) const;
    /// Returns true if a skill of this level is active.
    bool IsSkillLevelActive(int32_t level) const;

    // Total bonuses of the active skills, in percent.

    /// Returns the sum of the bonuses of this type over all active skills, in percent. If one skill has several such
    /// bonuses, only the first one counts.
    double GetBonus(WisdomSkillBonusType bonusType) const;
    double GetGeneralDefenceBonus() const;
    // Return by how many percent the active skills strengthen these troops. Some skills only help in fights for a tower
    // or an alliance city. They count if `tower` or `allianceCity` is true. Both functions throw if `type` isn't a type
    // of troops. The code is in `TroopsBonuses.cpp`.
    double GetTroopsAttackBonus(const SceneObjectType& type, bool tower, bool allianceCity) const;
    double GetTroopsDefenceBonus(const SceneObjectType& type, bool tower, bool allianceCity) const;

    /// Adds wisdom points, and more of them if an effect gives a bonus. Raises the wisdom level if the player has
    /// enough points. Returns the undo step. This step removes only the levels that the points have given, because the
    /// player may have bought a higher level since then.
    Action<UserEditGuard&> AddPoints(int64_t points);

    /// Returns the player's wisdom data for changes, and creates it if it is missing.
    UserWisdomSkillsData& Edit();
    void AddSkill(int32_t id);
    void RemoveSkill(int32_t id);
    /// Removes the active skills of this level and returns them.
    List<Ref<UserWisdomSkill>> RemoveSkillWithLevel(int32_t level);

private:
    double SumBonuses(std::initializer_list<WisdomSkillBonusType> types) const;
};

}
