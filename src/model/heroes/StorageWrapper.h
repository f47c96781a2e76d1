#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BaseUserEditCmd;
class SceneObject;

/// A place in the player's storage.
class StorageSlot : public Object {
public:
    explicit StorageSlot(int32_t id) noexcept : Id(id) {}

    const int32_t Id;
    Ref<SceneObject> Item;  // null for none

    bool IsEmpty() const noexcept { return !Item; }
};

/// How the items of the inventory lie in storage. The player arranges them without the server, which is told of it by
/// `Save`, or before the next action with one of the items.
class StorageWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using ItemList = List<Ref<SceneObject>>;

    const UserEvent<> OnChanged{"StorageWrapper.OnChanged"};

    const List<Ref<StorageSlot>>& Slots();
    /// After the inventory has changed, or slots were unlocked.
    void Refresh() override;

    /// Exchanges what lies in the slot with the item.
    void Move(int64_t itemId, int32_t slotId);
    /// `reorder` gets what lies in the slots, with a null for each empty one, and gives that in its new order.
    void Reorder(const Func<ItemList(const ItemList&)>& reorder);
    void Save(const Action<>& onOk = {});

    void Swap(int64_t equippedItemId, int64_t swappingItemId);
    void Equip(int64_t itemId, int32_t slotId);
    void Unequip(int64_t itemId, int32_t slotId);
    void MoveToStorage(int64_t itemId, int32_t slotId);
    /// For an item that isn't in storage yet: the slot there is for the one that is taken off.
    void MoveAndSwap(int64_t equippedItemId, int64_t swappingItemId, int32_t slotId);

private:
    void RefreshSlots();
    void SaveAndExecute(const Ref<BaseUserEditCmd>& cmd);

    List<Ref<StorageSlot>> _slots;  // absent until somebody looks
    bool _isChanged = false;
};

}
