#include "model/config/UnitLimits.h"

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

int32_t ArmySize::AllianceCityLimit() const { return EmitterLimits.IsNullOrEmpty() ? 0 : EmitterLimits.Last(); }

}
