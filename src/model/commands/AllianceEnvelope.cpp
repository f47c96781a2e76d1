/*
 * Maps the fields shared by alliance requests and responses to short JSON keys. The derived
 * templates add `Value` as "o", so keep that key free here.
 */
#include "model/commands/AllianceEnvelope.h"

#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/KnownAllianceData.h"

namespace vantrel {

VANTREL_TYPE(AllianceRequestDto, Object,
    FIELD(AllianceId, "i"),
    FIELD(KnownAllianceRevision, "r"))

VANTREL_TYPE(AllianceResponseDto, Object,
    FIELD(Name, "n"),
    FIELD(AllianceGameData, "d"),
    FIELD(KnownAllianceData, "w"),
    FIELD(UserTroopsStats, "m"),
    FIELD(UserTroopsStatsLastWeek, "b"),
    FIELD(TowerUnitsStats, "z"))

}
