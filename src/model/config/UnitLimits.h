#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// Marches by kind: limits, and what is added to them.
class MovingUnitCount : public Object {
    VANTREL_OBJECT(MovingUnitCount)
    int32_t AttackCount = 0;
    int32_t RaidLocationsCount = 0;
    int32_t CaravansCount = 0;
    int32_t ReconCount = 0;
    int32_t MonsterAttacksCount = 0;

    void Add(const MovingUnitCount& other);
};

class ArmySize : public Object {
    VANTREL_OBJECT(ArmySize)
    int32_t SinglePveLimit = 0;
    int32_t SinglePvpLimit = 0;
    int32_t CooperativeMineLimit = 0;
    List<int32_t> EmitterLimits;
    int32_t CooperativeAttackLimit = 0;

    void Add(const ArmySize& other);
    int32_t AllianceCityLimit() const;
};

}
