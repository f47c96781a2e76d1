#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class InventorySlotInfo;
class SceneObjectType;
enum class InventoryItemGroup : int32_t;
enum class InventoryItemRareness : int32_t;
enum class InventoryItemTier : int32_t;
enum class InventorySlotKind : int32_t;

class StaticInventoryData : public Object {
    VANTREL_OBJECT(StaticInventoryData)
    List<Ref<const InventorySlotInfo>> InventorySlots;
    Dictionary<int64_t, Ref<const SceneObjectType>> InventoryItemById;

    /// Creates the tables that GetSlot() and the following functions use. `StaticData` calls this when the
    /// configuration becomes the current one.
    void Cache();

    Ref<const InventorySlotInfo> GetSlot(int64_t id) const { return _slotById.GetValueOrDefault(id); }
    List<Ref<const InventorySlotInfo>> GetSlots(InventorySlotKind kind) const;
    const List<int32_t>& ActiveInventorySlotsIds() const { return _activeSlotsIds; }
    Ref<const SceneObjectType> GetInventoryItem(int64_t id) const { return InventoryItemById.GetValueOrDefault(id); }
    Ref<const SceneObjectType> GetInventoryItem(InventoryItemGroup group, InventoryItemRareness rareness,
                                                InventoryItemTier tier) const;
    /// Returns the groups of troops that inventory items of this tier (`Tier1` to `Tier4`) can make stronger.
    List<int32_t> GetAffectedTroopsGroupIds(InventoryItemTier tier) const;

private:
    Dictionary<int64_t, Ref<const InventorySlotInfo>> _slotById;
    List<int32_t> _activeSlotsIds;
    Dictionary<InventoryItemGroup, Dictionary<InventoryItemRareness, List<Ref<const SceneObjectType>>>> _itemTypes;
};

}
