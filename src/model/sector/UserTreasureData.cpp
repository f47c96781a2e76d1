/*
 * Registers the fields of the treasure data under short keys and takes over newer data.
 */
#include "model/sector/UserTreasureData.h"

#include "base/Register.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/TreasureWrapper.h"

namespace vantrel {

VANTREL_TYPE(UserTreasureData, Object,
    FIELD(LastBoxId, "i"),
    FIELD(UserBoxesQuantity, "u"),
    FIELD(FriendsBoxesQuantity, "f"),
    FIELD(BoxesValues, "v"),
    FIELD(BoxesByUsers, "p"))

void UserTreasureData::Update(UserEditGuard& user, const Ref<UserTreasureData>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
    // Queued after the copy and without a comparison, so an update with equal values also notifies
    // listeners.
    user.Treasure().OnChanged.Enqueue();
}

}
