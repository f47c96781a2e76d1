/*
 * Registers the mine configuration types with a short key for each field. Keys are distinct only
 * within a type: "r" and "d" name different fields in each.
 */
#include "model/map/DynamicMinesConfiguration.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(MineTypeInfo, Object,
    FIELD(ResourceTypeId, "r"),
    FIELD(ResourcesTotal, "c"),
    FIELD(DensityPerDau, "d"),
    FIELD(AttackersMinimalLevel, "n"),
    FIELD(AttackersMaximalLevel, "x"))

VANTREL_TYPE(DynamicMinesConfiguration, Object,
    FIELD(Revision, "r"),
    FIELD(MineTypeInfos, "m"),
    FIELD(MiningDelayHours, "d"),
    FIELD(FreeMineInactivityTimeoutHours, "f"),
    FIELD(OccupiedMinesDefaultLimit, "o"))

}
