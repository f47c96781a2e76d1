#include "model/alliance/AllianceTowerData.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(AllianceTowerData, Object,
    FIELD(OccupiedTowerIds, "t"),
    FIELD(TowerUserTroopsStats, "s"),
    FIELD(TowerLevels, "l"),
    FIELD(MembersPermittedToReturnTowerTroops, "p"),
    FIELD(MemberPermittedToReturnTroopsFromSlots, "ts"),
    FIELD(OccupiedTerritory, "r"),
    FIELD(OccupiedTerritoryPure, "u"),
    FIELD(InfluencePoints, "f"))

/// Replaces the data about the alliance's towers by newer data from the server. Only `InfluencePoints`, which
/// nothing reads, keeps its old value. Also stores the alliance as the owner in the public data of the towers, because
/// the map shows this data.
void AllianceTowerData::Update(UserEditGuard& user, const Ref<AllianceTowerData>& other) {
    const double influencePoints = InfluencePoints;
    UpdatableUtils::CopyMembers(*this, *other);
    InfluencePoints = influencePoints;
    if (OccupiedTowerIds && user.Alliance().HasAlliance())
        AppModel::LocationNotes().UpdateAllianceOwner(OccupiedTowerIds, user.Alliance().Id());
}

}
