/*
 * Registers a slot's four configuration fields under short keys and provides the constructors that
 * fill them.
 */
#include "model/heroes/InventorySlotInfo.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(InventorySlotInfo, Object,
    FIELD(Id, "i"),
    FIELD(Kind, "k"),
    FIELD(Price, "p"),
    FIELD(InventoryItemGroups, "g"))

InventorySlotInfo::InventorySlotInfo(int32_t id, InventorySlotKind kind, Ref<const Resources> price,
                                     List<int32_t> groups)
    : Id(id), Kind(kind), Price(std::move(price)), InventoryItemGroups(std::move(groups)) {}

InventorySlotInfo::InventorySlotInfo(int32_t id, InventorySlotKind kind, InventoryItemGroup group,
                                     Ref<const Resources> price)
    : InventorySlotInfo(id, kind, std::move(price), List<int32_t>{static_cast<int32_t>(group)}) {}

bool InventorySlotInfo::IsActive() const {
    // The kind alone isn't enough: InventoryWrapper::GetActiveSlot() matches items by group, so it
    // could never choose a slot without groups.
    return Kind == InventorySlotKind::Active && !InventoryItemGroups.IsNullOrEmpty();
}

}
