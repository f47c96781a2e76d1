/*
 * Declares the commands that dismantle, upgrade, unseal or remove one inventory item, which all
 * send just the item's id. Validate() throws if the action isn't allowed. PreEdit() then changes
 * the state at once and registers undo steps, and Edit() applies the values from the server's
 * answer. Unsealing has no PreEdit(), because its result is unknown until the answer arrives.
 */
#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"

namespace vantrel {

class InventoryItemInput : public Object {
    VANTREL_OBJECT(InventoryItemInput)
    int64_t InventoryItemId = 0;
};

class DismantleInventoryItemOutput : public Object {
    VANTREL_OBJECT(DismantleInventoryItemOutput)
    double DustAmount = 0;  // total dust of the player
    // Until this arrives, the item keeps the finish time that PreEdit() has set.
    DateTime FinishTime;
};

/// Converts an item to dust. This takes time.
class DismantleInventoryItemCmd
    : public UserEditCmd<DismantleInventoryItemCmd, InventoryItemInput, DismantleInventoryItemOutput> {
public:
    explicit DismantleInventoryItemCmd(int64_t itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<InventoryItemInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<InventoryItemInput>& input,
              const Ref<DismantleInventoryItemOutput>& output) override;
    bool Undo(UserEditGuard& user, const Ref<InventoryItemInput>& input) override;
};

class UpgradeInventoryItemOutput : public Object {
    VANTREL_OBJECT(UpgradeInventoryItemOutput)
    double DustPrice = 0;
    DateTime FinishTime;
};

/// Upgrades an item by one level for dust. This takes time.
class UpgradeInventoryItemCmd
    : public UserEditCmd<UpgradeInventoryItemCmd, InventoryItemInput, UpgradeInventoryItemOutput> {
public:
    explicit UpgradeInventoryItemCmd(int64_t itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<InventoryItemInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<InventoryItemInput>& input,
              const Ref<UpgradeInventoryItemOutput>& output) override;

private:
    // Set by Validate(), so that must run before PreEdit(), which takes this amount. Edit()
    // settles the difference to the server's price: with 100 here and 90 in the answer, the player
    // gets 10 back.
    double _dustPrice = 0;
};

class UnsealInventoryItemOutput : public Object {
    VANTREL_OBJECT(UnsealInventoryItemOutput)
    int32_t TypeId = 0;
    double BaseAttackBonus = 0;
    double BaseDefenceBonus = 0;
};

/// Unseals an item, which reveals its type. This uses up a key.
class UnsealInventoryItemCmd
    : public UserEditCmd<UnsealInventoryItemCmd, InventoryItemInput, UnsealInventoryItemOutput> {
public:
    explicit UnsealInventoryItemCmd(int64_t itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) override;
    // If the item is gone or its new type is unknown to the client, this changes nothing and takes
    // no key.
    void Edit(UserEditGuard& user, const Ref<InventoryItemInput>& input,
              const Ref<UnsealInventoryItemOutput>& output) override;
};

/// Deletes an item that is still sealed.
class RemoveInventoryItemCmd : public UserEditCmd<RemoveInventoryItemCmd, InventoryItemInput, Void> {
public:
    explicit RemoveInventoryItemCmd(int64_t itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) override;
    // The undo step holds a reference to the removed item, so that it can put the same object
    // back.
    void PreEdit(UserEditGuard& user, const Ref<InventoryItemInput>& input) override;
};

}
