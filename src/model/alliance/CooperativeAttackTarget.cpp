#include "model/alliance/CooperativeAttackTarget.h"

#include "core/AppModel.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

CooperativeAttackTarget::CooperativeAttackTarget(int64_t targetSectorId)
    : TypeId(TargetObjectTypeId::Sector), Order(TroopsOrderId::Robbery) {
    if (targetSectorId > 0) {
        if (const auto user = AppModel::UserNotes()[targetSectorId]) MapPos = user->MapPos;
        return;
    }
    Location = AppModel::LocationNotes()[-targetSectorId];
    const bool isTower = Location && Location->IsTower();
    Order = isTower ? TroopsOrderId::Occupation : TroopsOrderId::Attack;
    TypeId = isTower                          ? TargetObjectTypeId::Tower
             : Location && Location->IsCity() ? TargetObjectTypeId::AllianceCity
                                              : TargetObjectTypeId::Undefined;
    if (Location) MapPos = Location->MapPos;
}

}
