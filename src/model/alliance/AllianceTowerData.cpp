#include "model/alliance/AllianceTowerData.h"

#include "base/Register.h"
#include "model/alliance/AllianceUserTroopsStats.h"

namespace vantrel {

VANTREL_TYPE(AllianceTowerData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceTowerData",
    FIELD(OccupiedTowerIds, "t"),
    FIELD(TowerUserTroopsStats, "s"),
    FIELD(TowerLevels, "l"),
    FIELD(MembersPermittedToReturnTowerTroops, "p"),
    FIELD(MemberPermittedToReturnTroopsFromSlots, "ts"),
    FIELD(OccupiedTeritory, "r"),
    FIELD(OccupiedTeritoryPure, "u"),
    FIELD(InfluencePoints, "f"))

}
