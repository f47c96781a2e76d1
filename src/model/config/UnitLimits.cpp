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

}
