#include "model/heroes/InventoryItemCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(InventoryItemInput, Object, FIELD(InventoryItemId, "i"))

VANTREL_TYPE(DismantleInventoryItemOutput, Object,
    FIELD(DustAmount, "d"),
    FIELD(FinishTime, "t"))

VANTREL_TYPE(UpgradeInventoryItemOutput, Object,
    FIELD(DustPrice, "d"),
    FIELD(FinishTime, "t"))

VANTREL_TYPE(UnsealInventoryItemOutput, Object,
    FIELD(TypeId, "i"),
    FIELD(BaseAttackBonus, "a"),
    FIELD(BaseDefenceBonus, "d"))

static Ref<InventoryItemInput> MakeInput(int64_t itemId) {
    return MakeInput<InventoryItemInput>([&](auto& input) { input.InventoryItemId = itemId; });
}

[[noreturn]] static void ThrowTempOrSealed() { throw ClientLogicException("Item is temp or sealed"); }

/// Returns an undo step that restores the current upgrade or conversion of the item.
static Action<UserEditGuard&> KeepWork(const SceneObject& item) {
    return [restoreWork = Keep(*item.ConstructionInfo)](UserEditGuard& user) {
        restoreWork(user);
        user.InventoryDestroyers().TryUpdate();
        user.Inventory().OnInventoryChanged.Enqueue();
    };
}

/// Stores the finish time that the server has sent for an upgrade or conversion. Does nothing if the work on the item
/// has already ended.
static void SetFinish(UserEditGuard& user, int64_t itemId, DateTime finish) {
    const auto item = user.Inventory().GetInventoryItem(itemId);
    if (item && item->ConstructionInfo->ConstructionStartTime) item->ConstructionInfo->ConstructionFinishTime = finish;
}

DismantleInventoryItemCmd::DismantleInventoryItemCmd(int64_t itemId)
    : UserEditCmd("PowderInventoryItem", MakeInput(itemId)) {}

/// Checks if an item can be dismantled, which turns it into dust. The player needs dust to upgrade other items. The
/// item must be in the storage. A sealed item can't be dismantled, because the player must first open it with a key.
/// The player's workers dismantle a limited number of items at a time.
void DismantleInventoryItemCmd::Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) {
    const auto item = user.Inventory().RequireInventoryItem(input->InventoryItemId);
    const auto slot = item->InventoryItemInfo->Slot();
    if (!slot || slot->Kind != InventorySlotKind::Storage || item->InventoryItemInfo->Sealed) ThrowTempOrSealed();
    if (item->ConstructionInfo->ConstructionFinishTime && !item->ConstructionInfo->IsDestruction)
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsInProgress, "Item is upgrading");
    if (item->ConstructionInfo->ConstructionFinishTime)
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsBeingDismantled, "Item is powdering");
    if (!user.Inventory().CanDismantleNow())
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsBeingDismantled,
                                   "Another item is powdering already");
}

/// Starts to dismantle the item, without waiting for the server's answer. The first dismantling of each player takes a
/// time from the server's settings. Later ones are instant if the player has the effect
/// `InventoryItemInstantPowdering`. Each instant dismantling uses the effect once.
void DismantleInventoryItemCmd::PreEdit(UserEditGuard& user, const Ref<InventoryItemInput>& input) {
    const auto item = user.Inventory().GetInventoryItem(input->InventoryItemId);
    const int32_t oldDismantledCount = user.Stats().DismantledInventoryItems();
    // `fixedSeconds` is 0 if an effect makes the dismantling instant, and empty if it takes the usual time.
    // Read it before TryUseEffect(), which can use up the effect.
    const auto fixedSeconds = user.Inventory().GetFixedDismantlingSeconds();
    const bool isFirstDismantling = oldDismantledCount == 0;
    const auto effect =
        isFirstDismantling ? nullptr
                           : user.Effect().TryUseEffect(EffectTypeId::InventoryItemInstantPowdering, EffectSource::All);

    AddUndo(KeepWork(*item));
    AddUndo([=](UserEditGuard& user) {
        if (effect) user.Effect().UndoEffectUsage(*effect);
        user.Stats().SetDismantledInventoryItems(oldDismantledCount);
    });
    item->ConstructionInfo->IsDestruction = true;
    user.ConstructionData()->SetDestructionPeriod(*item, AppModel::ServerTime().UtcNow(), fixedSeconds);
    user.Stats().SetDismantledInventoryItems(oldDismantledCount + 1);
    user.InventoryDestroyers().TryUpdate();
    user.Inventory().OnInventoryChanged.Enqueue();
}

void DismantleInventoryItemCmd::Edit(UserEditGuard& user, const Ref<InventoryItemInput>& input,
                                     const Ref<DismantleInventoryItemOutput>& output) {
    SetFinish(user, input->InventoryItemId, output->FinishTime);
    // Ignore `output->DustAmount`, the player's dust on the server. If the conversion of another item has just ended
    // there, this amount already includes the new dust. The client adds this dust itself as soon as it processes the
    // end of the conversion, so the dust would be counted twice.
    user.Inventory().OnInventoryChanged.Enqueue();
}

bool DismantleInventoryItemCmd::Undo(UserEditGuard& user, const Ref<InventoryItemInput>& input) {
    // If the item has already become dust, the undo steps can't bring it back. Returning true makes the client request
    // the complete state from the server.
    return !user.Inventory().GetInventoryItem(input->InventoryItemId);
}

UpgradeInventoryItemCmd::UpgradeInventoryItemCmd(int64_t itemId)
    : UserEditCmd("UpgradeInventoryItem", MakeInput(itemId)) {}

/// Checks if the player can start to upgrade an item to its next level. The upgrade costs dust, and only one item can
/// be upgraded at a time. The item must be unsealed, and not in the temporary storage.
void UpgradeInventoryItemCmd::Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) {
    const auto item = user.Inventory().RequireInventoryItem(input->InventoryItemId);
    const auto price = user.Inventory().GetUpgradePrice(*item);
    if (!price)
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemMaxLevelReached,
                                   "Item's level is maximal already");
    const auto slot = item->InventoryItemInfo->Slot();
    if (!slot || slot->Kind == InventorySlotKind::TempStorage || item->InventoryItemInfo->Sealed) ThrowTempOrSealed();
    if (item->ConstructionInfo->ConstructionStartTime || user.Inventory().GetUpgradingInventoryItem())
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsInProgress, "Another item is in progress");
    _dustPrice = *price;
    if (!user.Inventory().IsEnoughDust(_dustPrice))
        throw ClientLogicException(ErrorCode::Inventory_NotEnoughDust, "Not enough dust");
}

/// Takes the dust and starts the upgrade before the server has answered.
void UpgradeInventoryItemCmd::PreEdit(UserEditGuard& user, const Ref<InventoryItemInput>& input) {
    const auto item = user.Inventory().GetInventoryItem(input->InventoryItemId);
    user.Inventory().AddDust(-_dustPrice);
    AddUndo([price = _dustPrice](UserEditGuard& user) { user.Inventory().AddDust(price); });
    AddUndo(KeepWork(*item));
    // `buildingsCount` only matters for buildings.
    user.ConstructionData()->SetConstructionPeriod(*item, user.Normalization().Time(), /*instantly=*/false,
                                                   /*buildingsCount=*/0);
    user.Inventory().OnInventoryChanged.Enqueue();
}

void UpgradeInventoryItemCmd::Edit(UserEditGuard& user, const Ref<InventoryItemInput>& input,
                                   const Ref<UpgradeInventoryItemOutput>& output) {
    SetFinish(user, input->InventoryItemId, output->FinishTime);
    user.Inventory().AddDust(_dustPrice - output->DustPrice);
    user.Inventory().OnInventoryChanged.Enqueue();
}

UnsealInventoryItemCmd::UnsealInventoryItemCmd(int64_t itemId)
    : UserEditCmd("UnsealInventoryItem", MakeInput(itemId)) {}

void UnsealInventoryItemCmd::Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) {
    const auto& info = *user.Inventory().RequireInventoryItem(input->InventoryItemId)->InventoryItemInfo;
    if (!info.Sealed || !info.SlotId)
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsSealed, "Item is not sealed or not in storage");
}

/// The player needs a key to unseal an item. Each key is for items of one rareness and one tier, but some keys fit
/// every rareness or every tier. Returns the player's key for items of this type, or null if the player has none. If
/// several keys fit, returns the one with the lowest id.
static Ref<const BlackMarketItem> FindKey(const UserReadGuard& user, const InventoryItemTypeInfo& type) {
    constexpr int32_t AllTiers = -1;
    const auto isOwnedKey = [&](const Ref<const BlackMarketItem>& item) {
        const auto& key = item->InventoryKeyData;
        if (!key) return false;
        const bool fitsRareness = key->Rareness == type.Rareness || key->Rareness == InventoryItemRareness::AllRareness;
        const bool fitsTier =  // in spite of its name, `RequiredTechnology` contains a tier
            key->RequiredTechnology == AllTiers ||
            (type.RequiredTier && key->RequiredTechnology == static_cast<int32_t>(*type.RequiredTier));
        return fitsRareness && fitsTier && user.BlackMarket().HasItems(item->Id);
    };
    return StaticData::Current()->BlackMarketData->Items.Where(isOwnedKey).FindMin(&BlackMarketItem::Id);
}

/// Reveals the type and the bonuses of a sealed item, which only the server knows. Uses up the player's key.
void UnsealInventoryItemCmd::Edit(UserEditGuard& user, const Ref<InventoryItemInput>& input,
                                  const Ref<UnsealInventoryItemOutput>& output) {
    const auto type = StaticData::GetObjectType(output->TypeId);
    const auto item = user.Inventory().GetInventoryItem(input->InventoryItemId);
    if (!item || !type || !type->InventoryItemInfo) return;  // the next full refresh brings the item
    if (const auto key = FindKey(user, *type->InventoryItemInfo)) user.BlackMarket().RemoveActiveItem(key->Id, 1);
    item->SetType(type);
    item->InventoryItemInfo->BaseAttackBonus = output->BaseAttackBonus;
    item->InventoryItemInfo->BaseDefenceBonus = output->BaseDefenceBonus;
    item->InventoryItemInfo->Sealed = false;
    user.Inventory().OnInventoryChanged.Enqueue();
}

RemoveInventoryItemCmd::RemoveInventoryItemCmd(int64_t itemId)
    : UserEditCmd("RemoveInventoryItem", MakeInput(itemId)) {}

void RemoveInventoryItemCmd::Validate(const UserReadGuard& user, const Ref<InventoryItemInput>& input) {
    if (!user.Inventory().RequireInventoryItem(input->InventoryItemId)->InventoryItemInfo->Sealed)
        throw ClientLogicException(ErrorCode::Inventory_InventoryItemIsNotSealed,
                                   "Deleting unsealed items is disabled");
}

/// Removes the item before the server has answered. The player can only remove sealed items, which haven't been opened
/// with a key yet. Opened items can be converted to dust instead.
void RemoveInventoryItemCmd::PreEdit(UserEditGuard& user, const Ref<InventoryItemInput>& input) {
    const auto item = user.Inventory().GetInventoryItem(input->InventoryItemId);
    // An undo needs the data about the sealed item.
    user.Inventory().TryRemoveInventoryItem(item->Id, /*removeSealedInfo=*/false);
    user.Inventory().OnInventoryChanged.Enqueue();
    AddUndo([item](UserEditGuard& user) {
        user.Inventory().TryUndoInventoryItemRemove(item);
        user.Inventory().OnInventoryChanged.Enqueue();
    });
}

}
