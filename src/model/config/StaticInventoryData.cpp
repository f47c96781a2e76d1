/*
 * Builds lookup tables for inventory slots and item types and answers queries from them. Cache()
 * reads the item types through StaticData::Current(), so the new configuration must already be the
 * current one when it runs. GetSlots() filters the loaded slot list directly and doesn't depend on
 * Cache().
 */
#include "model/config/StaticInventoryData.h"

#include "base/GetOrCreate.h"
#include "base/Register.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/quests/InventoryItemTier.h"

namespace vantrel {

VANTREL_TYPE(StaticInventoryData, Object,
    FIELD(InventorySlots, "is"),
    FIELD(InventoryItemById, "ii"))

void StaticInventoryData::Cache() {
    // New tables keep a repeated Cache() from mixing old entries with the new ones.
    _slotById = Dictionary<int64_t, Ref<const InventorySlotInfo>>::New();
    _activeSlotsIds = List<int32_t>::New();
    _itemTypes = decltype(_itemTypes)::New();
    // This drops what the field held before. Afterwards it contains just the inventory items found
    // in SceneObjectTypes.
    InventoryItemById = Dictionary<int64_t, Ref<const SceneObjectType>>::New();
    // Without slots, both slot tables stay empty but usable.
    if (InventorySlots)
        for (const auto& slot : InventorySlots) {
            _slotById.Add(slot->Id, slot);
            if (slot->IsActive()) _activeSlotsIds.Add(slot->Id);
        }
    for (const auto& type : StaticData::Current()->SceneObjectTypes) {
        if (!type->IsInventoryItem()) continue;
        InventoryItemById.Add(type->Id, type);
        // The references matter: the type must go into the lists stored in _itemTypes. Two items
        // of the same group and rareness share one list, whatever their tiers.
        auto& byRareness = GetOrCreate(_itemTypes, type->InventoryItemInfo->Group);
        GetOrCreate(byRareness, type->InventoryItemInfo->Rareness).Add(type);
    }
}

List<Ref<const InventorySlotInfo>> StaticInventoryData::GetSlots(InventorySlotKind kind) const {
    // A null slot list gives an empty result, so callers can iterate over it without a check.
    if (!InventorySlots) return List<Ref<const InventorySlotInfo>>::New();
    return InventorySlots.Where([kind](const auto& slot) { return slot->Kind == kind; });
}

/// Returns the first type of item with this group, rarity and tier, or null if there is none.
Ref<const SceneObjectType> StaticInventoryData::GetInventoryItem(InventoryItemGroup group,
                                                                 InventoryItemRareness rareness,
                                                                 InventoryItemTier tier) const {
    const auto* byRareness = _itemTypes.Find(group);
    // The group may be known without having items of this rareness, so each step of the lookup can
    // end in null.
    const auto* types = byRareness ? byRareness->Find(rareness) : nullptr;
    if (!types) return nullptr;
    return types->FirstOrDefault([tier](const auto& type) { return type->InventoryItemInfo->RequiredTier == tier; });
}

List<int32_t> StaticInventoryData::GetAffectedTroopsGroupIds(InventoryItemTier tier) const {
    return InventoryItemById.Values()
        .Where([&](const auto& type) {
            // Items without troop groups are dropped here, before SelectMany() reads their lists.
            // Items with groups 1, 2 and 2, 3 together give 1, 2 and 3.
            return type->InventoryItemInfo->RequiredTier == tier && type->InventoryItemInfo->AffectedTroopsGroups;
        })
        .SelectMany([](const auto& type) { return type->InventoryItemInfo->AffectedTroopsGroups; })
        .Distinct();
}

}
