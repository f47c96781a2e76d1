#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class SceneObject;
class UserEditGuard;
enum class InventoryItemRareness : int32_t;

class UserInventorySlot : public Object {
    VANTREL_OBJECT(UserInventorySlot)
    int32_t Id = 0;
    bool Locked = false;

    UserInventorySlot() = default;
    UserInventorySlot(int32_t id, bool locked) : Id(id), Locked(locked) {}
};

/// The data that the server reveals about an item before the player unseals it.
class SealedInventoryItemData : public Object {
    VANTREL_OBJECT(SealedInventoryItemData)
    InventoryItemRareness Rareness{};
    List<int32_t> AffectedTroopsGroups;

    SealedInventoryItemData() = default;
    SealedInventoryItemData(InventoryItemRareness rareness, List<int32_t> affectedTroopsGroups)
        : Rareness(rareness), AffectedTroopsGroups(std::move(affectedTroopsGroups)) {}
};

class UserInventoryData : public Object {
    VANTREL_OBJECT(UserInventoryData)
    Dictionary<int64_t, Ref<SceneObject>> InventoryItemsById;
    Dictionary<int32_t, Ref<UserInventorySlot>> InventorySlotsById;
    Dictionary<int64_t, Ref<SealedInventoryItemData>> SealedItemDataById;
    double DustAmount = 0;  // pays for upgrades of items
    int64_t NextInventoryItemId = 0;
    int32_t LastUnlockedSlotId = 0;  // the player can buy the slots after this one
    int32_t GivenItemCount = 0;
    int32_t GivenItemCountToday = 0;  // counted for the day of `LastGivenItemTime`
    DateTime LastGivenItemTime;

    void Update(UserEditGuard& user, const Ref<UserInventoryData>& other);
};

}
