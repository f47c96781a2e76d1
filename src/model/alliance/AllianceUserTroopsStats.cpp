#include "model/alliance/AllianceUserTroopsStats.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TroopsStats, Object, "Assets.Core.Model.Gameplay.Alliance.TroopsStats",
    FIELD(Count, "c"),
    FIELD(Power, "p"))

VANTREL_TYPE(AllianceUserTroopsStats, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceUserTroopsStats",
    FIELD(AttackPowerByGroup, "a"),
    FIELD(DefensivePowerByGroup, "d"),
    FIELD(IntelligencePowerByGroup, "i"),
    FIELD(AttackingIntelligencePowerByGroup, "s"))

}
