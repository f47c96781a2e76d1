#pragma once

#include <cstdint>

#include "base/Limit.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// Says by how much a technology raises the maximum number of marches of each kind. Also used for the sum of these
/// values over all technologies of the player.
class MovingUnitCount : public Object {
    VANTREL_OBJECT(MovingUnitCount)
    int32_t AttackCount = 0;
    int32_t RaidLocationsCount = 0;
    int32_t CaravansCount = 0;
    int32_t ReconCount = 0;
    int32_t MonsterAttacksCount = 0;

    void Add(const MovingUnitCount& other);
};

/// Says by how much a technology raises the allowed size of an army. Also used for the sum of these values over all
/// technologies of the player. `ArmyLimits` explains how the size is measured.
class ArmySize : public Object {
    VANTREL_OBJECT(ArmySize)
    int32_t SinglePveLimit = 0;
    int32_t SinglePvpLimit = 0;
    int32_t CooperativeMineLimit = 0;
    List<int32_t> EmitterLimits;
    int32_t CooperativeAttackLimit = 0;

    void Add(const ArmySize& other);
};

/// The number of marches of each kind that a player can have at the same time. The limits depend on the player's
/// technologies.
struct MarchLimits {
    explicit MarchLimits(const MovingUnitCount& sum);

    Limit AttackCount, RaidLocationsCount, CaravansCount, ReconCount, MonsterAttacksCount;
};

/// The largest size that an army can have, depending on its target. The size is measured as the upkeep of the troops in
/// money per hour, and not as their number.
struct ArmyLimits {
    explicit ArmyLimits(const ArmySize& sum);

    Limit SinglePveLimit, SinglePvpLimit, CooperativeAttackLimit, AllianceCityLimit;
    /// Returns the limit for attacks on a tower of this level. The first level is 1.
    Limit ForEmitter(int32_t level) const;

private:
    List<int32_t> _emitters;
};

}
