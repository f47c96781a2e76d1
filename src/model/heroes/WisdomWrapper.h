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

class WisdomWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"WisdomWrapper.OnChanged"};

    int32_t Level() const;
    int64_t Points() const;
    /// Never absent.
    List<Ref<UserWisdomSkill>> ActiveSkills() const;
    bool IsSkillActive(int32_t id) const;
    /// Whether one of that level's skills is.
    bool IsSkillLevelActive(int32_t level) const;

    // What the active skills add up to, in percent.

    /// Of each skill, only the first bonus of that type.
    double GetBonus(WisdomSkillBonusType bonusType) const;
    double GetGeneralDefenceBonus() const;
    // For troops that fight there; anything else throws. In `TroopsBonuses.cpp`.
    double GetTroopsAttackBonus(const SceneObjectType& type, bool tower, bool allianceCity) const;
    double GetTroopsDefenceBonus(const SceneObjectType& type, bool tower, bool allianceCity) const;

private:
    /// Of all types together.
    double SumBonuses(std::initializer_list<WisdomSkillBonusType> types) const;
};

class WisdomWrapper : public WisdomWrapperReadOnly {
public:
    using WisdomWrapperReadOnly::WisdomWrapperReadOnly;

    /// With the bonus of this moment. Levels rise with the points. Gives how to take back just that, for an `OnUndo`: a
    /// level that was bought stays.
    Action<UserEditGuard&> AddPoints(int64_t points);

    /// The record to change, made when the player has none.
    UserWisdomSkillsData& Edit();
    void AddSkill(int32_t id);
    void RemoveSkill(int32_t id);
    /// Gives what was active of that level.
    List<Ref<UserWisdomSkill>> RemoveSkillWithLevel(int32_t level);
};

}
