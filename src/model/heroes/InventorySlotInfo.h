/*
 * Defines the fixed configuration of a slot, which InventoryWrapper combines with the player's own
 * state of that slot, such as its lock.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
enum class InventoryItemGroup : int32_t;

VANTREL_ENUM(InventorySlotKind, int32_t, Active = 0, Storage = 1, TempStorage = 2)

class InventorySlotInfo : public Object {
    VANTREL_OBJECT(InventorySlotInfo)
    int32_t Id = 0;
    InventorySlotKind Kind{};
    // Can be null. InventoryWrapper::GetLockedSlotsPrice() then adds nothing for this slot.
    Ref<const Resources> Price;
    List<int32_t> InventoryItemGroups;

    InventorySlotInfo() = default;
    InventorySlotInfo(int32_t id, InventorySlotKind kind, Ref<const Resources> price, List<int32_t> groups);
    InventorySlotInfo(int32_t id, InventorySlotKind kind, InventoryItemGroup group, Ref<const Resources> price);
    /// Returns true if this slot is for an equipped item.
    bool IsActive() const;
};

}
