#include "model/alliance/CooperativeAttackTarget.h"

#include "core/AppModel.h"
#include "model/army/TroopsOrderId.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

/// Finds the position and the type of a joint attack's target. The type decides which order the troops get: they rob
/// the base of a player, occupy a tower, and attack all other locations. `targetSectorId` is the id of a player, or the
/// negative id of a location.
CooperativeAttackTarget::CooperativeAttackTarget(int64_t targetSectorId)
    : TypeId(TargetObjectTypeId::Sector), Order(TroopsOrderId::Robbery) {
    if (targetSectorId > 0) {
        if (const auto playerNote = AppModel::UserNotes()[targetSectorId]) MapPos = playerNote->MapPos;
        return;
    }
    const int64_t locationId = -targetSectorId;
    Location = AppModel::LocationNotes()[locationId];
    Order = TroopsOrderId::Attack;
    TypeId = TargetObjectTypeId::Undefined;  // stays so unless the location is a tower or a city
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
