#include "model/alliance/AllianceTacticsData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(TacticsEffectsBonuses, Object, "Assets.Core.Model.Gameplay.Alliance.TacticsEffectsBonuses",
    FIELD(TournamentPrototypeId, "t"),
    FIELD(MaxDebuffsNumber, "p"),
    FIELD(ExpirationDate, "e"),
    FIELD(BuffsCount, "b"),
    FIELD(DebuffsCount, "d"),
    FIELD(League, "l"))

VANTREL_TYPE(AllianceTacticsEffect, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceTacticsEffect",
    FIELD(TypeId, "e"),
    FIELD(TournamentPrototypeId, "t"),
    FIELD(ApplierAllianceId, "a"),
    FIELD(FromTime, "f"),
    FIELD(ToTime, "d"))

VANTREL_TYPE(AllianceTacticsData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceTacticsData",
    FIELD(PrototypeIds, "p"),
    FIELD(EffectsBonuses, "b"),
    FIELD(ActiveEffects, "e"))

VANTREL_TYPE(HistoryItem, Object, "Assets.Core.Model.Gameplay.Alliance.HistoryItem",
    FIELD(Time, "t"),
    FIELD(ResourcesProductionBonus, "r"))

VANTREL_TYPE(HistoryDelta, Object, "Assets.Core.Model.Gameplay.Alliance.HistoryDelta",
    FIELD(Time, "t"),
    FIELD(ResourcesProductionBonus, "r"))

VANTREL_TYPE(AllianceTacticsNormalizableData, Object,
    "Assets.Core.Model.Gameplay.Alliance.AllianceTacticsNormalizableData",
    FIELD(UpdateTime, "u"),
    FIELD(HistoryItems, "h"),
    FIELD(HistoryDeltas, "d"))

}
