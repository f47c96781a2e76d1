/*
 * Registers the march and army size bonuses and adds them up. Each Add() changes its own object,
 * so a total starts from an empty object and takes in one technology after another.
 */
#include "model/config/UnitLimits.h"

#include <algorithm>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(MovingUnitCount, Object, "Assets.Core.Model.Static.MovingUnitCount",
    FIELD(AttackCount, "a"),
    FIELD(RaidLocationsCount, "l"),
    FIELD(CaravansCount, "c"),
    FIELD(ReconCount, "r"),
    FIELD(MonsterAttacksCount, "m"))

VANTREL_TYPE(ArmySize, Object, "Assets.Core.Model.Static.ArmySize",
    FIELD(SinglePveLimit, "s"),
    FIELD(SinglePvpLimit, "p"),
    FIELD(CooperativeMineLimit, "c"),
    FIELD(EmitterLimits, "e"),
    FIELD(CooperativeAttackLimit, "a"))

void MovingUnitCount::Add(const MovingUnitCount& other) {
    AttackCount += other.AttackCount;
    RaidLocationsCount += other.RaidLocationsCount;
    CaravansCount += other.CaravansCount;
    ReconCount += other.ReconCount;
    MonsterAttacksCount += other.MonsterAttacksCount;
}

void ArmySize::Add(const ArmySize& other) {
    SinglePveLimit += other.SinglePveLimit;
    SinglePvpLimit += other.SinglePvpLimit;
    CooperativeMineLimit += other.CooperativeMineLimit;
    CooperativeAttackLimit += other.CooperativeAttackLimit;
    // The other limits are already added here, so additions that don't depend on the emitter list
    // belong above this line.
    if (!other.EmitterLimits) return;
    if (!EmitterLimits) EmitterLimits = List<int32_t>::OfSize(other.EmitterLimits.Count());
    // Adds only the indexes that both lists have: [10, 20] plus [1, 2, 3] gives [11, 22].
    for (int32_t i = 0; i < std::min(EmitterLimits.Count(), other.EmitterLimits.Count()); ++i)
        EmitterLimits[i] += other.EmitterLimits[i];
}

// The last emitter entry is the limit for alliance cities: [10, 20, 30] gives 30.
int32_t ArmySize::AllianceCityLimit() const { return EmitterLimits.IsNullOrEmpty() ? 0 : EmitterLimits.Last(); }

}
