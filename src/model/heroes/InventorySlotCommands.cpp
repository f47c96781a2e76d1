#include "model/heroes/InventorySlotCommands.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UndoStep.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(MoveInventoryItemInput, Object,
    FIELD(InventoryItemId, "i"),
    FIELD(TargetInventorySlotId, "s"))

VANTREL_TYPE(SwapInventoryItemsInput, Object,
    FIELD(ActiveItemId, "i"),
    FIELD(StorageItemId, "s"))

VANTREL_TYPE(ReorderInventoryInput, Object, FIELD(InventorySlotByItem, "i"))
VANTREL_TYPE(BuyInventoryStorageSlotsOutput, Object, FIELD(Price, "p"))

// A function whose name begins with `Require` throws if its condition isn't met.

/// Returns the configuration of a slot. Throws if the player can't use the slot.
static Ref<const InventorySlotInfo> RequireSlot(const UserReadGuard& user, int32_t id) {
    const auto slot = user.Inventory().GetSlot(id);
    if (!slot) throw ClientLogicException(ErrorCode::Inventory_CouldNotFindSlot, "Slot does not exist");
    if (slot->Locked) throw ClientLogicException(ErrorCode::Inventory_SlotIsLocked, "Slot is locked");
    const auto configuration = StaticData::Current()->InventoryData;
    auto slotInfo = configuration ? configuration->GetSlot(id) : nullptr;
    if (!slotInfo) throw ClientLogicException("Static data does not contain given inventorySlot");
    return slotInfo;
}

static void RequireKind(const Ref<const InventorySlotInfo>& slot, InventorySlotKind kind, const char* message) {
    if (!slot || slot->Kind != kind) throw ClientLogicException(ErrorCode::Inventory_InvalidSlotKind, message);
}

static void RequireFree(const UserReadGuard& user, int32_t slotId) {
    if (!user.Inventory().IsSlotFree(slotId))
        throw ClientLogicException(ErrorCode::Inventory_SlotIsOccupied, "Slot is occupied by another item");
}

static InventoryItemGroup GetGroup(const SceneObject& item) {
    const auto type = item.Type();
    if (!type || !type->InventoryItemInfo) throw ClientLogicException("Inventory item state in invalid!");
    return type->InventoryItemInfo->Group;
}

static void RequireGroup(const InventorySlotInfo& slot, const SceneObject& item) {
    if (slot.InventoryItemGroups && !slot.InventoryItemGroups.Contains(static_cast<int32_t>(GetGroup(item))))
        throw ClientLogicException(ErrorCode::Inventory_InvalidSlotKind, "Invalid slot group");
}

/// Requires that the hero can wear the item. The item must be unsealed, no work on it may be in progress, and the
/// player's level must be high enough.
static void RequireWearable(const UserReadGuard& user, const SceneObject& item) {
    if (item.InventoryItemInfo->Sealed)
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsSealed, "Item is sealed");
    if (item.ConstructionInfo->ConstructionStartTime)
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsInProgress, "Item is in progress");
    if (user.RawGameData()->Account->Level < item.InventoryItemInfo->MinUserLevel)
        throw ClientLogicException(ErrorCode::Inventory_UserLevelTooLow, "User's level is too low");
}

/// Moves the item to the slot and returns the undo step.
static UndoStep MoveItem(UserEditGuard& user, const Ref<SceneObject>& item, int32_t slotId) {
    return Change(user, item->InventoryItemInfo->SlotId, slotId,
                  [item](UserEditGuard& user, std::optional<int32_t> id) {
                      item->InventoryItemInfo->SlotId = id;
                      user.Inventory().OnInventoryChanged.Enqueue();
                  });
}

/// Creates a command that moves an item to another slot. `method` is the server's name for this kind of move.
MoveInventoryItemSlotCmd::MoveInventoryItemSlotCmd(const String& method, int64_t itemId, int32_t slotId)
    : UserEditCmd(method, MakeInput<MoveInventoryItemInput>([&](auto& input) {
                      input.InventoryItemId = itemId;
                      input.TargetInventorySlotId = slotId;
                  })) {}

void MoveInventoryItemSlotCmd::PreEdit(UserEditGuard& user, const Ref<MoveInventoryItemInput>& input) {
    AddUndo(MoveItem(user, user.Inventory().GetInventoryItem(input->InventoryItemId), input->TargetInventorySlotId));
}

/// Checks if the hero can wear this item in this slot. Slots for worn items have the kind `Active`.
void MoveInventoryItemToActiveSlotCmd::Validate(const UserReadGuard& user, const Ref<MoveInventoryItemInput>& input) {
    const auto slot = RequireSlot(user, input->TargetInventorySlotId);
    const auto item = user.Inventory().RequireInventoryItem(input->InventoryItemId);
    RequireKind(slot, InventorySlotKind::Active, "Cannot move to non-active slot");
    RequireFree(user, slot->Id);
    RequireWearable(user, *item);
    RequireGroup(*slot, *item);
}

void MoveInventoryItemFromActiveSlotCmd::Validate(const UserReadGuard& user, const Ref<MoveInventoryItemInput>& input) {
    const auto slot = RequireSlot(user, input->TargetInventorySlotId);
    user.Inventory().RequireInventoryItem(input->InventoryItemId);
    RequireKind(slot, InventorySlotKind::Storage, "Cannot move to non-storage slot");
    RequireFree(user, slot->Id);
}

/// Checks if an item can be moved from the temporary storage to the permanent one. This is possible only until the item
/// expires in the temporary storage.
void MoveInventoryItemToStorageSlotCmd::Validate(const UserReadGuard& user, const Ref<MoveInventoryItemInput>& input) {
    const auto slot = RequireSlot(user, input->TargetInventorySlotId);
    const auto item = user.Inventory().RequireInventoryItem(input->InventoryItemId);
    const auto& itemInfo = *item->InventoryItemInfo;
    const DateTime expiryTime = itemInfo.IssueTime + Features()->Inventory->StorageTime;
    if (expiryTime < user.RawGameData()->NormalizationTime)
        throw ClientLogicException(ErrorCode::Inventory_ItemExpired, "Item has expired");
    RequireKind(itemInfo.Slot(), InventorySlotKind::TempStorage, "Item is not in temp storage slot");
    RequireKind(slot, InventorySlotKind::Storage, "Cannot move to non-storage slot");
    RequireFree(user, slot->Id);
    RequireGroup(*slot, *item);
}

/// Creates a command that replaces an item that the hero wears by one from the storage.
SwapInventoryItemsCmd::SwapInventoryItemsCmd(int64_t activeItemId, int64_t storageItemId)
    : UserEditCmd("SwapInventoryItems", MakeInput<SwapInventoryItemsInput>([&](auto& input) {
                      input.ActiveItemId = static_cast<int32_t>(activeItemId);  // this request has 32-bit ids
                      input.StorageItemId = static_cast<int32_t>(storageItemId);
                  })) {}

/// Checks if an item that the hero wears can be replaced by one from the storage. Both items must belong to the same
/// group, for example helmets.
void SwapInventoryItemsCmd::Validate(const UserReadGuard& user, const Ref<SwapInventoryItemsInput>& input) {
    const auto wornItem = user.Inventory().RequireInventoryItem(input->ActiveItemId);
    const auto storedItem = user.Inventory().RequireInventoryItem(input->StorageItemId);
    RequireKind(wornItem->InventoryItemInfo->Slot(), InventorySlotKind::Active, "Invalid slot (active slot)");
    RequireKind(storedItem->InventoryItemInfo->Slot(), InventorySlotKind::Storage, "Invalid slot (storage slot)");
    RequireWearable(user, *storedItem);
    if (GetGroup(*wornItem) != GetGroup(*storedItem))
        throw ClientLogicException(ErrorCode::Inventory_InvalidSlotKind, "Objects groups not equals");
    for (const auto& item : {wornItem, storedItem}) RequireSlot(user, *item->InventoryItemInfo->SlotId);
}

void SwapInventoryItemsCmd::PreEdit(UserEditGuard& user, const Ref<SwapInventoryItemsInput>& input) {
    const auto active = user.Inventory().GetInventoryItem(input->ActiveItemId);
    const auto stored = user.Inventory().GetInventoryItem(input->StorageItemId);
    const int32_t activeSlot = *active->InventoryItemInfo->SlotId;
    AddUndo(MoveItem(user, active, *stored->InventoryItemInfo->SlotId));
    AddUndo(MoveItem(user, stored, activeSlot));
}

ReorderInventoryCmd::ReorderInventoryCmd(const Dictionary<int64_t, int32_t>& slotByItem)
    : UserEditCmd("ReorderInventory",
                  MakeInput<ReorderInventoryInput>([&](auto& input) { input.InventorySlotByItem = slotByItem; })) {}

/// Checks the new slots that the player has chosen for items in the storage. Only items that are already in the storage
/// can move, and only to unlocked slots.
void ReorderInventoryCmd::Validate(const UserReadGuard& user, const Ref<ReorderInventoryInput>& input) {
    for (const auto& [itemId, slotId] : input->InventorySlotByItem) {
        const auto item = user.Inventory().GetInventoryItem(itemId);
        const auto oldSlot = item ? item->InventoryItemInfo->Slot() : nullptr;
        const auto newSlot = user.Inventory().GetSlot(slotId);
        const bool isInStorage = oldSlot && oldSlot->Kind == InventorySlotKind::Storage;
        const bool canMove = isInStorage && newSlot && !newSlot->Locked;
        if (!canMove) throw ArgumentException("Invalid slot data!");
    }
}

void ReorderInventoryCmd::PreEdit(UserEditGuard& user, const Ref<ReorderInventoryInput>& input) {
    for (const auto& [itemId, slotId] : input->InventorySlotByItem)
        AddUndo(MoveItem(user, user.Inventory().GetInventoryItem(itemId), slotId));
}

// The command reports the purchase to the analytics. `BuyExtraFavoriteUsers` is a strange category for storage slots,
// but the analytics expect it.
BuyInventoryStorageSlotsCmd::BuyInventoryStorageSlotsCmd()
    : UserEditCmd("BuyInventoryStorageSlots"), _payment(FirebaseItemCategory::BuyExtraFavoriteUsers) {}

void BuyInventoryStorageSlotsCmd::Validate(const UserReadGuard& user) {
    const auto price = user.Inventory().GetLockedSlotsPrice();
    if (!price) throw ClientLogicException("Invalid slot data");
    _payment.Require(user, price, "Not enough resources");
}

void BuyInventoryStorageSlotsCmd::PreEdit(UserEditGuard& user) {
    AddUndo(_payment.Pay(user));
    const int32_t count = Features()->Inventory->PurchaseStorageSlotCount;
    user.Inventory().UnlockSlots(count);
    AddUndo([count](UserEditGuard& user) { user.Inventory().UnlockSlots(-count); });
}

void BuyInventoryStorageSlotsCmd::Edit(UserEditGuard& user, const Ref<BuyInventoryStorageSlotsOutput>& output) {
    _payment.Settle(user, output->Price);
}

void BuyInventoryStorageSlotsCmd::Finish(UserEditGuard&, const Ref<BuyInventoryStorageSlotsOutput>&) {
    _payment.Report();
}

}
