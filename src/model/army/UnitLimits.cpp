/*
 * Sums up the bonuses of technologies and turns the sums into limits for marches and army sizes.
 * Add() must have run for all technologies before `MarchLimits` or `ArmyLimits` is created,
 * because their constructors convert the sums only once.
 */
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
    FIELD(TowerLimits, "e"),
    FIELD(CooperativeAttackLimit, "a"))

void MovingUnitCount::Add(const MovingUnitCount& other) {
    AttackCount += other.AttackCount;
    RaidLocationsCount += other.RaidLocationsCount;
    CaravansCount += other.CaravansCount;
    ReconCount += other.ReconCount;
    MonsterAttacksCount += other.MonsterAttacksCount;
}

/// Adds the limits of another technology to these limits. `TowerLimits` contains one limit for each level of a tower.
void ArmySize::Add(const ArmySize& other) {
    SinglePveLimit += other.SinglePveLimit;
    SinglePvpLimit += other.SinglePvpLimit;
    CooperativeMineLimit += other.CooperativeMineLimit;
    CooperativeAttackLimit += other.CooperativeAttackLimit;
    if (!other.TowerLimits) return;
    // The sum gets a list of its own, so adding never changes the list of the other technology.
    if (!TowerLimits) TowerLimits = List<int32_t>::OfSize(other.TowerLimits.Count());
    // The shorter list ends the loop, which keeps the index valid in both.
    for (int32_t i = 0; i < std::min(TowerLimits.Count(), other.TowerLimits.Count()); ++i)
        TowerLimits[i] += other.TowerLimits[i];
}

MarchLimits::MarchLimits(const MovingUnitCount& sum)
    : AttackCount(Limit::From(sum.AttackCount)),
      RaidLocationsCount(Limit::From(sum.RaidLocationsCount)),
      CaravansCount(Limit::From(sum.CaravansCount)),
      ReconCount(Limit::From(sum.ReconCount)),
      MonsterAttacksCount(Limit::From(sum.MonsterAttacksCount)) {}

// The limit for alliance cities is that of the highest tower level. Last() needs at least one
// entry, hence the check.
ArmyLimits::ArmyLimits(const ArmySize& sum)
    : SinglePveLimit(Limit::From(sum.SinglePveLimit)),
      SinglePvpLimit(Limit::From(sum.SinglePvpLimit)),
      CooperativeAttackLimit(Limit::From(sum.CooperativeAttackLimit)),
      AllianceCityLimit(sum.TowerLimits.IsNullOrEmpty() ? Limit() : Limit::From(sum.TowerLimits.Last())),
      _towers(sum.TowerLimits) {}

// With three entries, level 1 reads index 0 and level 3 reads index 2. Levels 0 and 4 give a
// default `Limit`, as does a missing list.
Limit ArmyLimits::ForTower(int32_t level) const {
    return _towers && level >= 1 && level <= _towers.Count() ? Limit::From(_towers[level - 1]) : Limit();
}

}
