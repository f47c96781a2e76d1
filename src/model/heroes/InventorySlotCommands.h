/*
 * Declares the edits that put inventory items into slots and sell more storage. Commands that move
 * items wrap their ids in an input object and return nothing, while the slot purchase takes no
 * input and returns a price. Across them, Validate() receives the player through a const read
 * guard and PreEdit() through an edit guard, so changes to the player's state belong in the
 * latter. The three moves of a single item share one PreEdit() and differ in their method name and
 * Validate().
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class SceneObject;

// Names the item and its destination but not the slot it is in now. Code that needs the current
// slot can find it through the item, as InventoryWrapper::GetSlotByInventoryItemId() does.
class MoveInventoryItemInput : public Object {
    VANTREL_OBJECT(MoveInventoryItemInput)
    int64_t InventoryItemId = 0;
    int32_t TargetInventorySlotId = 0;
};

class MoveInventoryItemSlotCmd : public UserEditCmd<MoveInventoryItemSlotCmd, MoveInventoryItemInput, Void> {
protected:
    // Protected, so only a derived command, which supplies the method name, can be created.
    MoveInventoryItemSlotCmd(const String& method, int64_t itemId, int32_t slotId);

    // No derived move below overrides this, so a change here affects equipping, unequipping and
    // storing alike.
    void PreEdit(UserEditGuard& user, const Ref<MoveInventoryItemInput>& input) override;
};

/// Equips an item.
class MoveInventoryItemToActiveSlotCmd : public MoveInventoryItemSlotCmd {
public:
    MoveInventoryItemToActiveSlotCmd(int64_t itemId, int32_t slotId)
        : MoveInventoryItemSlotCmd("MoveInventoryItemToActiveSlot", itemId, slotId) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<MoveInventoryItemInput>& input) override;
};

/// Unequips an item and moves it to the storage.
class MoveInventoryItemFromActiveSlotCmd : public MoveInventoryItemSlotCmd {
public:
    MoveInventoryItemFromActiveSlotCmd(int64_t itemId, int32_t slotId)
        : MoveInventoryItemSlotCmd("MoveInventoryItemFromActiveSlot", itemId, slotId) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<MoveInventoryItemInput>& input) override;
};

/// Moves an item that the player has just received from its temporary slot to the storage. Otherwise, the item expires
/// after some time.
class MoveInventoryItemToStorageSlotCmd : public MoveInventoryItemSlotCmd {
public:
    MoveInventoryItemToStorageSlotCmd(int64_t itemId, int32_t slotId)
        : MoveInventoryItemSlotCmd("MoveInventoryItemToStorageSlot", itemId, slotId) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<MoveInventoryItemInput>& input) override;
};

class SwapInventoryItemsInput : public Object {
    VANTREL_OBJECT(SwapInventoryItemsInput)
    int32_t ActiveItemId = 0;
    int32_t StorageItemId = 0;
};

/// Equips an item from the storage and moves the equipped item to the storage.
class SwapInventoryItemsCmd : public UserEditCmd<SwapInventoryItemsCmd, SwapInventoryItemsInput, Void> {
public:
    SwapInventoryItemsCmd(int64_t activeItemId, int64_t storageItemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<SwapInventoryItemsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<SwapInventoryItemsInput>& input) override;
};

// Item ids are the keys, so an item can have only one target slot: {7: 3, 9: 4} sends item 7 to
// slot 3 and item 9 to slot 4. Slot ids are plain values, so the type itself doesn't keep them
// distinct.
class ReorderInventoryInput : public Object {
    VANTREL_OBJECT(ReorderInventoryInput)
    Dictionary<int64_t, int32_t> InventorySlotByItem;
};

/// Rearranges the items in the storage.
class ReorderInventoryCmd : public UserEditCmd<ReorderInventoryCmd, ReorderInventoryInput, Void> {
public:
    explicit ReorderInventoryCmd(const Dictionary<int64_t, int32_t>& slotByItem);

protected:
    void Validate(const UserReadGuard& user, const Ref<ReorderInventoryInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ReorderInventoryInput>& input) override;
};

class BuyInventoryStorageSlotsOutput : public Object {
    VANTREL_OBJECT(BuyInventoryStorageSlotsOutput)
    Ref<Resources> Price;
};

/// Buys the next locked slots of the storage.
class BuyInventoryStorageSlotsCmd
    : public UserEditCmd<BuyInventoryStorageSlotsCmd, Void, BuyInventoryStorageSlotsOutput> {
public:
    BuyInventoryStorageSlotsCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<BuyInventoryStorageSlotsOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<BuyInventoryStorageSlotsOutput>& output) override;

private:
    // A member rather than a local variable, so that the separate steps of one purchase can share
    // it. An instance therefore carries the state of its own purchase.
    Payment _payment;
};

}
