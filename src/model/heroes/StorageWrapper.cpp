#include "model/heroes/StorageWrapper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/heroes/InventorySlotCommands.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

/// Returns the slots of the player's storage. Creates the list on the first call.
const List<Ref<StorageSlot>>& StorageWrapper::Slots() {
    if (!_slots) {
        _slots = List<Ref<StorageSlot>>::New();
        RefreshSlots();
        for (const auto& slot : _slots) slot->Item = Owner().Inventory().GetInventoryItemBySlotId(slot->Id);
    }
    return _slots;
}

/// Adds slots that were unlocked, and removes slots that are locked again because the server has refused their
/// purchase.
void StorageWrapper::RefreshSlots() {
    const auto configuration = StaticData::Current()->InventoryData;
    if (!configuration) return;
    const auto isOpen = [&](int32_t id) {
        const auto slot = Owner().Inventory().GetSlot(id);
        return slot && !slot->Locked;
    };
    _slots.RemoveAll([&](const auto& slot) { return !isOpen(slot->Id); });
    for (const auto& info : configuration->GetSlots(InventorySlotKind::Storage))
        if (isOpen(info->Id) && !_slots.Any([&](const auto& slot) { return slot->Id == info->Id; }))
            _slots.Add(New<StorageSlot>(info->Id));
}

/// Empties the slots whose items are no longer in `storedItems`. Returns true if it has emptied a slot.
static bool RemoveMissingItems(const List<Ref<StorageSlot>>& slots, const StorageWrapper::ItemList& storedItems) {
    bool isAnyRemoved = false;
    for (const auto& slot : slots)
        if (slot->Item && !storedItems.Any([&](const auto& item) { return item->Id == slot->Item->Id; })) {
            slot->Item = nullptr;
            isAnyRemoved = true;
        }
    return isAnyRemoved;
}

/// Puts each new item into its own slot (`SlotId`). The player may have moved another item there, which the server
/// doesn't know yet. Then the new item goes into any free slot.
static void AddNewItems(const List<Ref<StorageSlot>>& slots, const StorageWrapper::ItemList& newItems) {
    auto remainingItems = StorageWrapper::ItemList::New();
    for (const auto& item : newItems) {
        const auto ownSlot = slots.FirstOrDefault(
            [&](const auto& slot) { return slot->IsEmpty() && slot->Id == item->InventoryItemInfo->SlotId; });
        if (ownSlot)
            ownSlot->Item = item;
        else
            remainingItems.Add(item);
    }
    for (const auto& item : remainingItems)
        if (const auto freeSlot = slots.FirstOrDefault(&StorageSlot::IsEmpty)) freeSlot->Item = item;
}

/// The items that were already there stay in the slots that the player has chosen.
void StorageWrapper::Refresh() {
    Slots();  // creates the list if it doesn't exist yet
    RefreshSlots();
    const auto storedItems =
        _slots.Select([&](const auto& slot) { return Owner().Inventory().GetInventoryItemBySlotId(slot->Id); })
            .Where([](const auto& item) { return item != nullptr; });
    const auto newItems = storedItems.Where([&](const auto& item) {
        return !_slots.Any([&](const auto& slot) { return slot->Item && slot->Item->Id == item->Id; });
    });
    const bool isAnyRemoved = RemoveMissingItems(_slots, storedItems);
    AddNewItems(_slots, newItems);
    if (isAnyRemoved || !newItems.IsNullOrEmpty()) OnChanged.Enqueue();
}

void StorageWrapper::Move(int64_t itemId, int32_t slotId) {
    const auto from = Slots().FirstOrDefault([&](const auto& slot) { return slot->Item && slot->Item->Id == itemId; });
    const auto to = Slots().FirstOrDefault([&](const auto& slot) { return slot->Id == slotId; });
    if (!from || !to) return;
    std::swap(from->Item, to->Item);
    _hasUnsavedMoves = true;
    OnChanged.Enqueue();
}

void StorageWrapper::Reorder(const Func<ItemList(const ItemList&)>& reorder) {
    Refresh();
    const auto items = reorder(Slots().Select(&StorageSlot::Item));
    for (int32_t i = 0; i < std::min(items.Count(), _slots.Count()); ++i) _slots[i]->Item = items[i];
    _hasUnsavedMoves = true;
    OnChanged.Enqueue();
}

/// Sends the slots of all items to the server. Calls `onOk` after the server has accepted them.
void StorageWrapper::Save(const Action<>& onOk) {
    Refresh();  // items may have been added or removed
    const auto slotByItem = Slots()
                                .Where([](const auto& slot) { return !slot->IsEmpty(); })
                                .ToDictionary([](const auto& slot) { return slot->Item->Id; }, &StorageSlot::Id);
    _hasUnsavedMoves = false;
    New<ReorderInventoryCmd>(slotByItem)
        ->IfOk(onOk)
        ->IfCancelledOrError([wrapper = Weak(this)] {
            const auto storage = wrapper.Lock();
            if (!storage) return;
            // The request has failed, so the items are in their old slots again. Forget the new slots.
            const auto user = AppModel::EditUser();
            storage->_slots = nullptr;
            storage->_hasUnsavedMoves = false;
            storage->OnChanged.Enqueue();
        })
        ->Execute();
}

/// Executes a command that moves items. If the player has rearranged the storage, first sends the new slots. Otherwise
/// the server could refuse the command, because a slot that is free in the client is still occupied on the server.
void StorageWrapper::SaveAndExecute(const Ref<BaseUserEditCmd>& cmd) {
    if (_hasUnsavedMoves)
        Save([cmd] { cmd->Execute(); });
    else
        cmd->Execute();
}

void StorageWrapper::Swap(int64_t equippedItemId, int64_t swappingItemId) {
    SaveAndExecute(New<SwapInventoryItemsCmd>(equippedItemId, swappingItemId)->BlockUi());
}
void StorageWrapper::Equip(int64_t itemId, int32_t slotId) {
    SaveAndExecute(New<MoveInventoryItemToActiveSlotCmd>(itemId, slotId)->BlockUi());
}
void StorageWrapper::Unequip(int64_t itemId, int32_t slotId) {
    SaveAndExecute(New<MoveInventoryItemFromActiveSlotCmd>(itemId, slotId)->BlockUi());
}
void StorageWrapper::MoveToStorage(int64_t itemId, int32_t slotId) {
    SaveAndExecute(New<MoveInventoryItemToStorageSlotCmd>(itemId, slotId)->BlockUi());
}
void StorageWrapper::MoveAndSwap(int64_t equippedItemId, int64_t swappingItemId, int32_t slotId) {
    SaveAndExecute(New<MoveInventoryItemToStorageSlotCmd>(swappingItemId, slotId)->BlockUi()->IfOk([=] {
        New<SwapInventoryItemsCmd>(equippedItemId, swappingItemId)->BlockUi()->Execute();
    }));
}

}
