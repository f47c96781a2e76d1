#include "model/alliance/CooperativeAttackTarget.h"

#include "core/AppModel.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

/// Collects what the client knows about the target of a joint attack, and what the troops do there: rob, attack or
/// occupy it. The target is a player if the id is positive. If the id is negative, the target is the location with this
/// id without the sign.
CooperativeAttackTarget::CooperativeAttackTarget(int64_t targetSectorId)
    : TypeId(TargetObjectTypeId::Sector), Order(TroopsOrderId::Robbery) {
    if (targetSectorId > 0) {
        if (const auto playerNote = AppModel::UserNotes()[targetSectorId]) MapPos = playerNote->MapPos;
        return;
    }
    const int64_t locationId = -targetSectorId;
    Location = AppModel::LocationNotes()[locationId];
    Order = TroopsOrderId::Attack;
    TypeId = TargetObjectTypeId::Undefined;
    if (!Location) return;
    MapPos = Location->MapPos;
    if (Location->IsTower()) {
        Order = TroopsOrderId::Occupation;
        TypeId = TargetObjectTypeId::Tower;
    } else if (Location->IsCity()) {
        TypeId = TargetObjectTypeId::AllianceCity;
    }
}

}
