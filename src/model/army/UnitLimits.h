#pragma once

#include <cstdint>

#include "base/Limit.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// Technologies let the player have more marches at the same time. This class contains the additional marches that one
/// technology gives, for example for attacks or for caravans. Add() computes the sum for all technologies of the
/// player.
class MovingUnitCount : public Object {
    VANTREL_OBJECT(MovingUnitCount)
    int32_t AttackCount = 0;
    int32_t RaidLocationsCount = 0;
    int32_t CaravansCount = 0;
    int32_t ReconCount = 0;
    int32_t MonsterAttacksCount = 0;

    void Add(const MovingUnitCount& other);
};

/// Technologies let the player send larger armies. This class contains by how much one technology raises the limits.
/// Add() computes the sum for all technologies of the player. `ArmyLimits` explains how the size of an army is
/// measured.
class ArmySize : public Object {
    VANTREL_OBJECT(ArmySize)
    int32_t SinglePveLimit = 0;
    int32_t SinglePvpLimit = 0;
    int32_t CooperativeMineLimit = 0;
    List<int32_t> TowerLimits;
    int32_t CooperativeAttackLimit = 0;

    void Add(const ArmySize& other);
};

/// The number of marches of each kind that a player can have at the same time. The limits depend on the player's
/// technologies.
struct MarchLimits {
    explicit MarchLimits(const MovingUnitCount& sum);

    Limit AttackCount, RaidLocationsCount, CaravansCount, ReconCount, MonsterAttacksCount;
};

/// The largest size that an army can have, depending on its target. The size isn't the number of troops, but the money
/// that they cost per hour.
struct ArmyLimits {
    explicit ArmyLimits(const ArmySize& sum);

    Limit SinglePveLimit, SinglePvpLimit, CooperativeAttackLimit, AllianceCityLimit;
    /// Returns the limit for attacks on a tower of this level. The first level is 1.
    Limit ForTower(int32_t level) const;

private:
    List<int32_t> _towers;
};

}
