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

/// What the player wears to make troops stronger, and what he keeps in storage. Dropped items lie in temporary slots
/// for a while.
class InventoryWrapperReadOnly : public FeatureWrapper {
    using Inventory = Ref<UserInventoryData>;

public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnInventoryChanged{"InventoryWrapper.OnChanged"};

    bool HasData() const;
    /// Never absent.
    List<Ref<SceneObject>> Items() const;
    /// Pays for upgrades of items.
    double DustAmount() const;
    bool IsEnoughDust(double amount) const { return DustAmount() >= amount; }
    int32_t LastUnlockedSlotId() const;

    // Null when there is none. Those with an inventory also look into another player's.
    Ref<SceneObject> GetInventoryItem(int64_t id) const;
    static Ref<SceneObject> GetInventoryItem(int64_t id, const Inventory& inventory);
    /// Throws a `ClientLogicException` instead.
    Ref<SceneObject> RequireInventoryItem(int64_t id) const;
    Ref<UserInventorySlot> GetSlot(int32_t id) const;
    static Ref<UserInventorySlot> GetSlot(int32_t id, const Inventory& inventory);
    Ref<UserInventorySlot> GetSlotByInventoryItemId(int64_t itemId) const;
    static Ref<UserInventorySlot> GetSlotByInventoryItemId(int64_t itemId, const Inventory& inventory);
    Ref<SceneObject> GetInventoryItemBySlotId(int32_t slotId) const;
    Ref<SceneObject> GetInventoryItemBySlotId(int32_t slotId, const Inventory& inventory) const;
    /// What is known of an item that isn't unsealed yet.
    Ref<SealedInventoryItemData> GetSealedDataById(int64_t id) const;
    static Ref<SealedInventoryItemData> GetSealedDataById(int64_t id, const Inventory& inventory);
    Ref<SceneObject> GetUpgradingInventoryItem() const;
    Ref<SceneObject> GetPowderingInventoryItem() const;
    /// Those that are being turned to dust.
    List<Ref<SceneObject>> GetPowderingInventoryItems() const;
    /// One of that tier or above; with `isUpgradeable` only one that has a level to come.
    Ref<SceneObject> GetInventoryItemByTierAndLevel(std::optional<InventoryItemTier> minRequiredTier,
                                                    bool isUpgradeable) const;

    /// An item that lay in a temporary slot for too long. It takes up the slot all the same.
    bool ItemExpired(const SceneObject& item, int32_t slotId) const;
    bool IsSlotFree(int32_t slotId) const;
    std::optional<int32_t> GetFreeStorageSlotId() const;
    /// Null when there is none besides those.
    Ref<UserInventorySlot> GetNextUnlockedStorageSlotExcept(const List<int32_t>& exceptSlotsIds) const;
    /// Where the item could be worn, locked or not; null when nothing is free.
    Ref<UserInventorySlot> GetActiveSlot(int64_t itemId) const;
    /// What the player wears in place of the item; of several the one to replace.
    std::optional<int64_t> GetSameGroupActiveItemId(const SceneObject& item) const;
    bool HasLockedSlots() const;
    /// Of the slots that are sold next; null when there are no more.
    Ref<Resources> GetLockedSlotsPrice() const;
    int32_t GetTemporaryItemQuantity() const;
    int32_t GetStorageItemQuantity() const;

    /// The level that an upgrade leads to; absent when there is none.
    std::optional<int32_t> GetPowerEffectNextLevel(const SceneObject& item) const;
    /// Of that upgrade, in dust; absent when there is none.
    static std::optional<double> GetUpgradePrice(const SceneObject& item);
    /// What turning it to dust would give.
    double GetPowderDustAmount(const SceneObject& item) const;
    /// Somebody is free for that, or nobody is needed.
    bool CanPowderNow() const;
    /// The first one takes less time than others, and with an effect it takes none. Absent for the usual time.
    std::optional<int64_t> GetFixedPowderSeconds() const;

    // All in percent, in `TroopsBonuses.cpp`.
    static PowerBonus GetInventoryItemPowerBonus(const SceneObject& item, std::optional<int32_t> level = {});
    /// Of all items that the player wears, for troops of a type.
    PowerBonus GetPowerBonus(int32_t troopsTypeId) const;
    double GetAttackPowerBonus(int32_t troopsTypeId) const { return GetPowerBonus(troopsTypeId).AttackBonus; }
    double GetDefensePowerBonus(int32_t troopsTypeId) const { return GetPowerBonus(troopsTypeId).DefenseBonus; }
    /// For troops of a group.
    static PowerBonus GetPowerBonusByGroup(TroopsGroupId groupId, const Inventory& inventory);

    StorageWrapper& Storage() const { return *_storage; }

private:
    List<int32_t> GetFreeStorageSlots() const;

    const Ref<StorageWrapper> _storage = New<StorageWrapper>(Owner());
};

/// How many items the player was given.
struct GivenItemCounts {
    int64_t NextId = 0;
    int32_t Total = 0;
    int32_t Today = 0;
    DateTime LastTime;
};

class InventoryWrapper : public InventoryWrapperReadOnly {
public:
    using InventoryWrapperReadOnly::InventoryWrapperReadOnly;

    void AddDust(double amount);
    /// Opens the next storage slots, or with a number below 0 locks the last ones again.
    void UnlockSlots(int32_t count);

    /// The player gets an item whose type the server will tell when he unseals it. Gives its id.
    int64_t GiveInventoryChestItem(InventoryItemTier tier, InventoryItemRareness rareness, int32_t slotId);
    // To take that back, beside the item.
    GivenItemCounts GetGivenItemCounts() const;
    void SetGivenItemCounts(const GivenItemCounts& counts);
    /// Whether there was one; for `removeSealedInfo`, whether what was known of a sealed one is gone, too.
    bool TryRemoveInventoryItem(int64_t id, bool removeSealedInfo);
    /// False when it is there again already.
    bool TryUndoInventoryItemRemove(const Ref<SceneObject>& item);

private:
    /// Made when there is none.
    UserInventoryData& Data() const;
};

}
