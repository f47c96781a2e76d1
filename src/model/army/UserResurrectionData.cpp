/*
 * Maps a second holder of resurrection kits to the same keys as the hospital data, and replaces
 * its list as a whole. Its change event goes to the resurrection wrapper, not the hospital.
 */
#include "model/army/UserResurrectionData.h"

#include "base/Register.h"
#include "model/army/LossesType.h"
#include "model/army/ResurrectionWrapper.h"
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

VANTREL_TYPE(UserResurrectionData, Object,
    FIELD(ResurrectionKits, "r"))

void UserResurrectionData::Update(UserEditGuard& user, const Ref<UserResurrectionData>& other) {
    ResurrectionKits = other->ResurrectionKits;
    // Follows the assignment and is queued on each update, without a comparison.
    user.Resurrection().OnLossesChanged.Enqueue();
}

}
