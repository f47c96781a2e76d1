/*
 * Maps the player's resurrection kits to short serialization keys and replaces them when newer
 * data arrives. The new list is assigned before the event is queued.
 */
#include "model/army/UserHospitalData.h"

#include "base/Register.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(ResurrectionKit, Object,
    FIELD(LossesLocation, "t"),
    FIELD(LossesDate, "d"),
    FIELD(ExpirationDate, "e"),
    FIELD(Losses, "l"),
    FIELD(LossesType, "o"),
    FIELD(IsPvP, "p"))

VANTREL_TYPE(UserHospitalData, Object,
    FIELD(ResurrectionKits, "r"))

void UserHospitalData::Update(UserEditGuard& user, const Ref<UserHospitalData>& other) {
    ResurrectionKits = other->ResurrectionKits;
    // Queued even if the new kits equal the old ones, because nothing compares them.
    user.Hospital().OnLossesChanged.Enqueue();
}

}
