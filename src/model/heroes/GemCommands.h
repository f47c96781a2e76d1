#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/CachedList.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/SceneObject.h"

namespace vantrel {

class Resources;

class ActivateGemInput : public Object {
    VANTREL_OBJECT(ActivateGemInput)
    int64_t GemId = 0;
    int32_t SlotId = 0;
};

/// Puts a gem from the storage into a slot.
class ActivateGemCmd : public UserEditCmd<ActivateGemCmd, ActivateGemInput, Void> {
public:
    ActivateGemCmd(int64_t gemId, int32_t slotId);

protected:
    void Validate(const UserReadGuard& user, const Ref<ActivateGemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ActivateGemInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<ActivateGemInput>& input) override;
};

class RemoveGemInput : public Object {
    VANTREL_OBJECT(RemoveGemInput)
    int64_t GemId = 0;
    int32_t ItemId = 0;
};

/// Moves a gem from its slot back to the storage. This uses up a black market item for gems of that level.
class RemoveGemCmd : public UserEditCmd<RemoveGemCmd, RemoveGemInput, Void> {
public:
    RemoveGemCmd(int64_t gemId, int32_t itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<RemoveGemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RemoveGemInput>& input) override;
};

class BreakGemInput : public Object {
    VANTREL_OBJECT(BreakGemInput)
    int64_t GemId = 0;
};

/// Destroys a gem in its slot. If the server's settings allow it, a low-level gem returns to the storage instead.
class BreakGemCmd : public UserEditCmd<BreakGemCmd, BreakGemInput, Void> {
public:
    explicit BreakGemCmd(int64_t gemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<BreakGemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BreakGemInput>& input) override;
};

class BuyGemSlotInput : public Object {
    VANTREL_OBJECT(BuyGemSlotInput)
    int32_t SlotId = 0;
};

/// Unlocks one more gem slot. This uses up a black market item.
class BuyGemSlotCmd : public UserEditCmd<BuyGemSlotCmd, BuyGemSlotInput, bool> {
public:
    explicit BuyGemSlotCmd(int32_t slotId);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyGemSlotInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyGemSlotInput>& input) override;
};

class UpgradeGemInput : public Object {
    VANTREL_OBJECT(UpgradeGemInput)
    List<int64_t> GemIds;
};

class UpgradeGemOutput : public Object {
    VANTREL_OBJECT(UpgradeGemOutput)
    CachedList<SceneObject, int64_t> Gems;  // all gems that are in the storage after the merge
    Ref<Resources> Price;
};

/// Merges two gems of one type and level into a gem of the next level.
class UpgradeGemCmd : public UserEditCmd<UpgradeGemCmd, UpgradeGemInput, UpgradeGemOutput> {
public:
    explicit UpgradeGemCmd(const List<int64_t>& gemIds);

protected:
    void Validate(const UserReadGuard& user, const Ref<UpgradeGemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UpgradeGemInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UpgradeGemInput>& input, const Ref<UpgradeGemOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<UpgradeGemInput>& input, const Ref<UpgradeGemOutput>& output) override;
};

/// Merges all pairs of gems of the same type and level. If the merged gems form new pairs, merges these too, up to the
/// highest level that the gem laboratory allows.
class UpgradeAllGemsCmd : public UserEditCmd<UpgradeAllGemsCmd, Void, UpgradeGemOutput> {
public:
    UpgradeAllGemsCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<UpgradeGemOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<UpgradeGemOutput>& output) override;
};

}
