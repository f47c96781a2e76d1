#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObjectType;
enum class WisdomSkillBonusType : int32_t;

class WisdomWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"WisdomWrapper.OnChanged"};

    /// What the active skills add up to, in percent.
    double GetBonus(WisdomSkillBonusType bonusType) const;
    // The same for troops that fight there; anything else throws. In `TroopsBonuses.cpp`.
    double GetTroopsAttackBonus(const SceneObjectType& type, bool tower, bool allianceCity) const;
    double GetTroopsDefenceBonus(const SceneObjectType& type, bool tower, bool allianceCity) const;

private:
    struct GroupBonuses {
        WisdomSkillBonusType Infantry, Artillery, Armoured, Aerospace;
    };
    double GetGroupBonus(const SceneObjectType& type, const GroupBonuses& bonuses) const;
};

class WisdomWrapper : public WisdomWrapperReadOnly {
public:
    using WisdomWrapperReadOnly::WisdomWrapperReadOnly;

    // With the bonus of this moment. Levels rise and fall with the points.
    void AddPoints(int64_t points) { ChangePoints(points, 1); }
    void RemovePoints(int64_t points) { ChangePoints(points, -1); }

private:
    void ChangePoints(int64_t points, int32_t sign);
};

}
