/*
 * Registers the inventory's types and merges newer inventory data. Items are merged one by one by
 * their id, while the remaining members are taken over by CopyMembers(). Listeners are notified
 * after the merge, whether or not anything differs.
 */
#include "model/heroes/UserInventoryData.h"

#include "base/Register.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserInventorySlot, Object,
    FIELD(Id, "i"),
    FIELD(Locked, "u"))

VANTREL_TYPE(SealedInventoryItemData, Object,
    FIELD(Rareness, "r"),
    FIELD(AffectedTroopsGroups, "g"))

VANTREL_TYPE(UserInventoryData, Object,
    FIELD(InventoryItemsById, "r"),
    FIELD(InventorySlotsById, "a"),
    FIELD(SealedItemDataById, "s"),
    FIELD(DustAmount, "d"),
    FIELD(NextInventoryItemId, "n"),
    FIELD(LastUnlockedSlotId, "l"),
    FIELD(GivenItemCount, "c"),
    FIELD(GivenItemCountToday, "g"),
    FIELD(LastGivenItemTime, "t"))

void UserInventoryData::Update(UserEditGuard& user, const Ref<UserInventoryData>& other) {
    // CopyMembers() would replace the merged dictionary, so it is held here and set again
    // afterwards.
    auto items = InventoryItemsById;
    UpdatableUtils::UpdateAll(user, items, other->InventoryItemsById);
    UpdatableUtils::CopyMembers(*this, *other);
    InventoryItemsById = items;
    user.Inventory().OnInventoryChanged.Enqueue();  // the upgrade or conversion of an item may have ended
}

}
