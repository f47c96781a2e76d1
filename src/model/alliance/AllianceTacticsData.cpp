/*
 * Registers the short keys that stand for the fields of the tactics data, which have to match the
 * keys that the server uses.
 */
#include "model/alliance/AllianceTacticsData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

// Keys are unique only within one type: `t` is the tournament here, but the time in `HistoryItem`.
VANTREL_TYPE(TacticsEffectsBonuses, Object,
    FIELD(TournamentPrototypeId, "t"),
    FIELD(MaxDebuffsNumber, "p"),
    FIELD(ExpirationDate, "e"),
    FIELD(BuffsCount, "b"),
    FIELD(DebuffsCount, "d"),
    FIELD(League, "l"))

VANTREL_TYPE(AllianceTacticsEffect, Object,
    FIELD(TypeId, "e"),
    FIELD(TournamentPrototypeId, "t"),
    FIELD(ApplierAllianceId, "a"),
    FIELD(FromTime, "f"),
    FIELD(ToTime, "d"))

VANTREL_TYPE(AllianceTacticsData, Object,
    FIELD(PrototypeIds, "p"),
    FIELD(EffectsBonuses, "b"),
    FIELD(ActiveEffects, "e"))

VANTREL_TYPE(HistoryItem, Object,
    FIELD(Time, "t"),
    FIELD(ResourcesProductionBonus, "r"))

VANTREL_TYPE(HistoryDelta, Object,
    FIELD(Time, "t"),
    FIELD(ResourcesProductionBonus, "r"))

VANTREL_TYPE(AllianceTacticsNormalizableData, Object,
    FIELD(UpdateTime, "u"),
    FIELD(HistoryItems, "h"),
    FIELD(HistoryDeltas, "d"))

}
