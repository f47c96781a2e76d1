#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/heroes/PowerBonus.h"
#include "model/heroes/StorageWrapper.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class SceneObject;
class SealedInventoryItemData;
class UserInventoryData;
class UserInventorySlot;
enum class InventoryItemRareness : int32_t;
enum class InventoryItemTier : int32_t;
enum class TroopsGroupId : int32_t;

/// Counts the items that the player has received, in total and today. `NextId` is the id for the next item.
/// BuyBlackMarketItemCmd stores these values before it gives the player items, so that it can undo the purchase.
struct GivenItemCounts {
    int64_t NextId = 0;
    int32_t Total = 0;
    int32_t Today = 0;
    DateTime LastTime;
};

/// The player's items. Equipped items make troops stronger. Other items are in the storage. Items that the player
/// has just received stay in temporary slots for a limited time.
class InventoryWrapper : public FeatureWrapper {
    using Inventory = Ref<UserInventoryData>;

public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnInventoryChanged{"InventoryWrapper.OnChanged"};

    bool HasData() const;
    /// Returns the player's items. Never null.
    List<Ref<SceneObject>> Items() const;
    /// Returns the player's dust, which pays for upgrades of items.
    double DustAmount() const;
    bool IsEnoughDust(double amount) const { return DustAmount() >= amount; }
    int32_t LastUnlockedSlotId() const;

    // Find an item or a slot. Return null if nothing is found. The versions with an `inventory` parameter can also
    // search another player's inventory.
    Ref<SceneObject> GetInventoryItem(int64_t id) const;
    static Ref<SceneObject> GetInventoryItem(int64_t id, const Inventory& inventory);
    /// Like GetInventoryItem(), but throws a `ClientLogicException` if the item isn't found.
    Ref<SceneObject> RequireInventoryItem(int64_t id) const;
    Ref<UserInventorySlot> GetSlot(int32_t id) const;
    static Ref<UserInventorySlot> GetSlot(int32_t id, const Inventory& inventory);
    Ref<UserInventorySlot> GetSlotByInventoryItemId(int64_t itemId) const;
    static Ref<UserInventorySlot> GetSlotByInventoryItemId(int64_t itemId, const Inventory& inventory);
    Ref<SceneObject> GetInventoryItemBySlotId(int32_t slotId) const;
    Ref<SceneObject> GetInventoryItemBySlotId(int32_t slotId, const Inventory& inventory) const;
    /// Returns the rareness of a sealed item and the groups of troops that it helps. The rest is unknown until the
    /// player unseals the item.
    Ref<SealedInventoryItemData> GetSealedDataById(int64_t id) const;
    static Ref<SealedInventoryItemData> GetSealedDataById(int64_t id, const Inventory& inventory);
    Ref<SceneObject> GetUpgradingInventoryItem() const;
    Ref<SceneObject> GetItemBeingDismantled() const;
    /// Returns the items that are being converted to dust.
    List<Ref<SceneObject>> GetItemsBeingDismantled() const;
    /// Returns an item of this tier (`Tier1` to `Tier4`) or a higher one, or null if there is none. If
    /// `minRequiredTier` is empty, any tier fits. If `isUpgradable` is true, the item has a next level.
    Ref<SceneObject> GetInventoryItemByTierAndLevel(std::optional<InventoryItemTier> minRequiredTier,
                                                    bool isUpgradable) const;

    /// An item expires if the player leaves it in a temporary slot for too long. Returns true if this has happened. An
    /// expired item is no longer shown, so GetInventoryItemBySlotId() doesn't return it. But the item is still in the
    /// player's data, so IsSlotFree() returns false for its slot.
    bool ItemExpired(const SceneObject& item, int32_t slotId) const;
    bool IsSlotFree(int32_t slotId) const;
    std::optional<int32_t> GetFreeStorageSlotId() const;
    /// Returns a free unlocked slot of the storage that isn't in `exceptSlotsIds`, or null if there is none.
    Ref<UserInventorySlot> GetNextUnlockedStorageSlotExcept(const List<int32_t>& exceptSlotsIds) const;
    /// Returns a free slot where the item can be equipped, or null if there is none. Check `Locked` before you use the
    /// slot, because the player may still have to unlock it.
    Ref<UserInventorySlot> GetActiveSlot(int64_t itemId) const;
    /// Returns the id of the equipped item that `item` should replace, or an empty value if there is none. Both items
    /// belong to the same group, for example rings. If several such items are equipped, prefers those that raise the
    /// attack or the defence like `item`, and among these the least rare one.
    std::optional<int64_t> GetSameGroupActiveItemId(const SceneObject& item) const;
    bool HasLockedSlots() const;
    /// Returns the price of the next pack of storage slots, or null if no more packs are sold.
    Ref<Resources> GetLockedSlotsPrice() const;
    int32_t GetTemporaryItemQuantity() const;
    int32_t GetStorageItemQuantity() const;

    /// Returns the level that the item has after its next upgrade, or an empty value if the item has its last level.
    std::optional<int32_t> GetPowerEffectNextLevel(const SceneObject& item) const;
    /// Returns the price of the next upgrade in dust, or an empty value if the item has its last level.
    static std::optional<double> GetUpgradePrice(const SceneObject& item);
    /// Returns how much dust the player gets for converting the item.
    double GetDismantlingDustAmount(const SceneObject& item) const;
    /// Returns true if a worker for the conversion to dust is free, or if the next conversion takes no time.
    bool CanDismantleNow() const;
    /// Returns the duration of the next conversion to dust, or an empty value if it takes the usual time. The player's
    /// first conversion has a fixed duration. An effect can make a later conversion instant. Then the result is 0.
    std::optional<int64_t> GetFixedDismantlingSeconds() const;

    // The following functions are in `TroopsBonuses.cpp`.

    /// Returns by how many percent the item strengthens troops at this level, or at its own level if `level` is empty.
    static PowerBonus GetInventoryItemPowerBonus(const SceneObject& item, std::optional<int32_t> level = {});
    /// Returns the bonus of all equipped items for troops of this type.
    PowerBonus GetPowerBonus(int32_t troopsTypeId) const;
    double GetAttackPowerBonus(int32_t troopsTypeId) const { return GetPowerBonus(troopsTypeId).AttackBonus; }
    double GetDefencePowerBonus(int32_t troopsTypeId) const { return GetPowerBonus(troopsTypeId).DefenceBonus; }
    /// Returns the bonus of all equipped items in `inventory`, which can belong to another player, for troops of this
    /// group.
    static PowerBonus GetPowerBonusByGroup(TroopsGroupId groupId, const Inventory& inventory);

    // Functions that change the player's state.

    StorageWrapper& Storage() { return *_storage; }

    void AddDust(double amount);
    /// Unlocks the next storage slots. A negative count locks the last ones again.
    void UnlockSlots(int32_t count);

    /// Gives the player a sealed item and returns its id. The server sends the item's type when the player unseals it.
    int64_t GiveInventoryChestItem(InventoryItemTier tier, InventoryItemRareness rareness, int32_t slotId);
    // To undo the purchase of items, read these counts before the purchase. Then remove the items and set the counts
    // again.
    GivenItemCounts GetGivenItemCounts() const;
    void SetGivenItemCounts(const GivenItemCounts& counts);
    /// Removes an item from the inventory. If `removeSealedInfo` is true, also removes what GetSealedDataById() returns
    /// for a sealed item. Returns false if the item or this data wasn't found.
    bool TryRemoveInventoryItem(int64_t id, bool removeSealedInfo);
    /// Puts a removed item back. Returns false if the item is already in the inventory.
    bool TryUndoInventoryItemRemove(const Ref<SceneObject>& item);

private:
    List<int32_t> GetFreeStorageSlots() const;
    /// Returns the player's inventory data, and creates it if it is missing.
    UserInventoryData& Data();

    const Ref<StorageWrapper> _storage = New<StorageWrapper>(Owner());
};

}
