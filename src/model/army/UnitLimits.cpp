#include "model/army/UnitLimits.h"

#include <algorithm>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(MovingUnitCount, Object,
    FIELD(AttackCount, "a"),
    FIELD(RaidLocationsCount, "l"),
    FIELD(CaravansCount, "c"),
    FIELD(ReconCount, "r"),
    FIELD(MonsterAttacksCount, "m"))

VANTREL_TYPE(ArmySize, Object,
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

/// Adds the limits of another technology to these limits. `EmitterLimits` contains one limit for each level of a tower.
/// Emitter is another name for a tower.
void ArmySize::Add(const ArmySize& other) {
    SinglePveLimit += other.SinglePveLimit;
    SinglePvpLimit += other.SinglePvpLimit;
    CooperativeMineLimit += other.CooperativeMineLimit;
    CooperativeAttackLimit += other.CooperativeAttackLimit;
    if (!other.EmitterLimits) return;
    if (!EmitterLimits) EmitterLimits = List<int32_t>::OfSize(other.EmitterLimits.Count());
    for (int32_t i = 0; i < std::min(EmitterLimits.Count(), other.EmitterLimits.Count()); ++i)
        EmitterLimits[i] += other.EmitterLimits[i];
}

MarchLimits::MarchLimits(const MovingUnitCount& sum)
    : AttackCount(Limit::From(sum.AttackCount)),
      RaidLocationsCount(Limit::From(sum.RaidLocationsCount)),
      CaravansCount(Limit::From(sum.CaravansCount)),
      ReconCount(Limit::From(sum.ReconCount)),
      MonsterAttacksCount(Limit::From(sum.MonsterAttacksCount)) {}

ArmyLimits::ArmyLimits(const ArmySize& sum)
    : SinglePveLimit(Limit::From(sum.SinglePveLimit)),
      SinglePvpLimit(Limit::From(sum.SinglePvpLimit)),
      CooperativeAttackLimit(Limit::From(sum.CooperativeAttackLimit)),
      AllianceCityLimit(sum.EmitterLimits.IsNullOrEmpty() ? Limit() : Limit::From(sum.EmitterLimits.Last())),
      _emitters(sum.EmitterLimits) {}

Limit ArmyLimits::ForEmitter(int32_t level) const {
    return _emitters && level >= 1 && level <= _emitters.Count() ? Limit::From(_emitters[level - 1]) : Limit();
}

}
