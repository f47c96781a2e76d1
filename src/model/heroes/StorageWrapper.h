#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BaseUserEditCmd;
class SceneObject;

class StorageSlot : public Object {
public:
    explicit StorageSlot(int32_t id) noexcept : Id(id) {}

    const int32_t Id;
    Ref<SceneObject> Item;  // null if the slot is empty

    bool IsEmpty() const noexcept { return !Item; }
};

/// Stores which item is in which slot of the player's storage. The player can move items without a request to the
/// server. Save() sends the new slots. The new slots are also sent before any other action with an item.
class StorageWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using ItemList = List<Ref<SceneObject>>;

    const UserEvent<> OnChanged{"StorageWrapper.OnChanged"};

    const List<Ref<StorageSlot>>& Slots();
    /// Adds new items and slots, and removes those that are gone. Call this after the inventory has changed or slots
    /// were unlocked.
    void Refresh() override;

    /// Moves the item to the slot. If the slot contains another item, the two items change places. The client sends the
    /// new arrangement to the server only before the next action with an item.
    void Move(int64_t itemId, int32_t slotId);
    /// Calls `reorder` with the items of all slots and stores them in the order that it returns. Empty slots are null.
    void Reorder(const Func<ItemList(const ItemList&)>& reorder);
    void Save(const Action<>& onOk = {});

    void Swap(int64_t equippedItemId, int64_t swappingItemId);
    void Equip(int64_t itemId, int32_t slotId);
    void Unequip(int64_t itemId, int32_t slotId);
    void MoveToStorage(int64_t itemId, int32_t slotId);
    /// Replaces an equipped item by an item from a temporary slot, where new items wait for a limited time. The server
    /// only swaps equipped items with items in the storage. So the new item first moves to the storage slot `slotId`.
    void MoveAndSwap(int64_t equippedItemId, int64_t swappingItemId, int32_t slotId);

private:
    void RefreshSlots();
    void SaveAndExecute(const Ref<BaseUserEditCmd>& cmd);

    List<Ref<StorageSlot>> _slots;  // null until Slots() is called
    bool _hasUnsavedMoves = false;  // true if the server doesn't know the new slots yet
};

}
