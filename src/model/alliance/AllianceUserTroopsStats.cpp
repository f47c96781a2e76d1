/*
 * Registers the count and strength of troops, and the four dictionaries that hold them by group,
 * under one-letter keys.
 */
#include "model/alliance/AllianceUserTroopsStats.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TroopsStats, Object,
    FIELD(Count, "c"),
    FIELD(Power, "p"))

VANTREL_TYPE(AllianceUserTroopsStats, Object,
    FIELD(AttackPowerByGroup, "a"),
    FIELD(DefensivePowerByGroup, "d"),
    FIELD(IntelligencePowerByGroup, "i"),
    FIELD(AttackingIntelligencePowerByGroup, "s"))

}
