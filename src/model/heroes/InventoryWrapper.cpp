/*
 * Answers questions about a player's items and slots and changes them locally. Many lookups join
 * two sources: the static configuration, which lists the slots with their kind, price and item
 * groups, and the player's InventoryData, which holds the items and the locks. An item stores the
 * id of its slot, so finding what occupies a slot means scanning the items. Queries cope with a
 * player who has no InventoryData yet, while changes go through Data(), which creates it.
 */
#include "model/heroes/InventoryWrapper.h"

#include <algorithm>

#include "base/Number.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/UserInventoryData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/InventoryItemTier.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_USER_PART(InventoryWrapper, InventoryData)

static Ref<const StaticInventoryData> Configuration() { return StaticData::Current()->InventoryData; }

/// Returns the configuration of all inventory slots of this kind. Never null.
static List<Ref<const InventorySlotInfo>> SlotsOf(InventorySlotKind kind) {
    // An empty list replaces a missing configuration, so callers can chain Where(), Select() and
    // Count() without a null check.
    const auto configuration = Configuration();
    return configuration ? configuration->GetSlots(kind) : List<Ref<const InventorySlotInfo>>::New();
}

// With no inventory or no item dictionary the list is empty, so searches find nothing and
// IsSlotFree() returns true.
static List<Ref<SceneObject>> ItemsOf(const Ref<UserInventoryData>& inventory) {
    return inventory && inventory->InventoryItemsById ? inventory->InventoryItemsById.Values()
                                                      : List<Ref<SceneObject>>::New();
}

bool InventoryWrapper::HasData() const { return GameData().InventoryData != nullptr; }
List<Ref<SceneObject>> InventoryWrapper::Items() const { return ItemsOf(GameData().InventoryData); }
double InventoryWrapper::DustAmount() const { return HasData() ? GameData().InventoryData->DustAmount : 0; }
int32_t InventoryWrapper::LastUnlockedSlotId() const {
    // Without data the result is 0, so GetLockedSlotsPrice() starts at slot 1, doesn't find it and
    // returns null.
    return HasData() ? GameData().InventoryData->LastUnlockedSlotId : 0;
}

Ref<SceneObject> InventoryWrapper::GetInventoryItem(int64_t id) const {
    return GetInventoryItem(id, GameData().InventoryData);
}

Ref<SceneObject> InventoryWrapper::GetInventoryItem(int64_t id, const Inventory& inventory) {
    return inventory && inventory->InventoryItemsById ? inventory->InventoryItemsById.GetValueOrDefault(id) : nullptr;
}

Ref<SceneObject> InventoryWrapper::RequireInventoryItem(int64_t id) const {
    auto item = GetInventoryItem(id);
    if (!item)
        throw ClientLogicException(ErrorCode::Inventory_CouldNotFindInventoryItem,
                                   "Could not find item in user's inventory");
    return item;
}

Ref<UserInventorySlot> InventoryWrapper::GetSlot(int32_t id) const { return GetSlot(id, GameData().InventoryData); }

Ref<UserInventorySlot> InventoryWrapper::GetSlot(int32_t id, const Inventory& inventory) {
    return inventory && inventory->InventorySlotsById ? inventory->InventorySlotsById.GetValueOrDefault(id) : nullptr;
}

Ref<UserInventorySlot> InventoryWrapper::GetSlotByInventoryItemId(int64_t itemId) const {
    return GetSlotByInventoryItemId(itemId, GameData().InventoryData);
}

Ref<UserInventorySlot> InventoryWrapper::GetSlotByInventoryItemId(int64_t itemId, const Inventory& inventory) {
    const auto item = GetInventoryItem(itemId, inventory);
    // An item needn't have a slot. Both an unknown item and an item without a slot id give null.
    return item && item->InventoryItemInfo->SlotId ? GetSlot(*item->InventoryItemInfo->SlotId, inventory) : nullptr;
}

Ref<SceneObject> InventoryWrapper::GetInventoryItemBySlotId(int32_t slotId) const {
    return GetInventoryItemBySlotId(slotId, GameData().InventoryData);
}

Ref<SceneObject> InventoryWrapper::GetInventoryItemBySlotId(int32_t slotId, const Inventory& inventory) const {
    // An empty SlotId equals no number, so items without a slot never match. Only temporary slots
    // let items expire, so for other kinds of slots the second condition changes nothing.
    return ItemsOf(inventory).FirstOrDefault(
        [&](const auto& item) { return item->InventoryItemInfo->SlotId == slotId && !ItemExpired(*item, slotId); });
}

Ref<SealedInventoryItemData> InventoryWrapper::GetSealedDataById(int64_t id) const {
    return GetSealedDataById(id, GameData().InventoryData);
}

Ref<SealedInventoryItemData> InventoryWrapper::GetSealedDataById(int64_t id, const Inventory& inventory) {
    return inventory && inventory->SealedItemDataById ? inventory->SealedItemDataById.GetValueOrDefault(id) : nullptr;
}

/// If `isDestruction` is true, returns true while the item is being converted to dust. Otherwise, returns true while
/// the item is being upgraded.
static bool IsAtWork(const SceneObject& item, bool isDestruction) {
    // Upgrades and conversions to dust share ConstructionInfo, and only IsDestruction tells them
    // apart. IsInProgress() is needed too, because the object alone doesn't mean that work is
    // going on.
    const auto& construction = item.ConstructionInfo;
    return construction && construction->IsInProgress() && construction->IsDestruction == isDestruction;
}

Ref<SceneObject> InventoryWrapper::GetUpgradingInventoryItem() const {
    return Items().FirstOrDefault([](const auto& item) { return IsAtWork(*item, /*isDestruction=*/false); });
}

List<Ref<SceneObject>> InventoryWrapper::GetItemsBeingDismantled() const {
    return Items().Where([](const auto& item) { return IsAtWork(*item, /*isDestruction=*/true); });
}

Ref<SceneObject> InventoryWrapper::GetItemBeingDismantled() const {
    return GetItemsBeingDismantled().FirstOrDefault();
}

Ref<SceneObject> InventoryWrapper::GetInventoryItemByTierAndLevel(std::optional<InventoryItemTier> minRequiredTier,
                                                                  bool isUpgradable) const {
    return Items().FirstOrDefault([&](const auto& item) {
        const auto type = item->Type();
        // Without type data neither the tier nor the group is known, so such an item never
        // matches, even if any tier is accepted.
        if (!type || !type->InventoryItemInfo) return false;
        const auto& tier = type->InventoryItemInfo->RequiredTier;
        // An item without a required tier fits only if the caller sets no minimum.
        const bool isTierHighEnough = !minRequiredTier || (tier && *tier >= *minRequiredTier);
        if (!isTierHighEnough) return false;
        // With a MaxLevel() of 10 the last level is 9, so an item at level 8 still passes and one
        // at level 9 doesn't.
        return !isUpgradable || item->Level() < item->MaxLevel() - 1;  // the levels of items start at 0
    });
}

bool InventoryWrapper::ItemExpired(const SceneObject& item, int32_t slotId) const {
    const auto configuration = Configuration();
    const auto slot = configuration ? configuration->GetSlot(slotId) : nullptr;
    // The limit itself already counts as expired: with a StorageTime of 60, an item issued at 100
    // is valid at 159 and expired at 160. A slot that isn't configured never makes an item expire.
    return slot && slot->Kind == InventorySlotKind::TempStorage &&
           item.InventoryItemInfo->IssueTime + Features()->Inventory->StorageTime <= GameData().NormalizationTime;
}

// Looks only at the items and ignores the lock, so an empty locked slot counts as free. Callers
// must check `Locked` separately, as GetFreeStorageSlots() does.
bool InventoryWrapper::IsSlotFree(int32_t slotId) const {
    return !Items().Any([&](const auto& item) { return item->InventoryItemInfo->SlotId == slotId; });
}

List<int32_t> InventoryWrapper::GetFreeStorageSlots() const {
    // A slot must be configured, present in the player's data, unlocked and empty. The ids keep
    // the order of the configuration, and the callers that take the first one depend on it.
    return SlotsOf(InventorySlotKind::Storage).Select(&InventorySlotInfo::Id).Where([&](int32_t id) {
        const auto slot = GetSlot(id);
        return slot && !slot->Locked && IsSlotFree(id);
    });
}

std::optional<int32_t> InventoryWrapper::GetFreeStorageSlotId() const {
    const auto free = GetFreeStorageSlots();
    return free.IsNullOrEmpty() ? std::nullopt : std::optional(free.First());
}

// A slot counts as taken only once an item refers to it. A caller that has already chosen slots
// for other items has to pass their ids, or it gets the same slot again. A null list excludes
// nothing.
Ref<UserInventorySlot> InventoryWrapper::GetNextUnlockedStorageSlotExcept(const List<int32_t>& exceptSlotsIds) const {
    const auto free =
        GetFreeStorageSlots().Where([&](int32_t id) { return !exceptSlotsIds || !exceptSlotsIds.Contains(id); });
    return free.IsNullOrEmpty() ? nullptr : GetSlot(free.First());
}

/// Each slot of the hero is for some groups of items, for example for helmets.
Ref<UserInventorySlot> InventoryWrapper::GetActiveSlot(int64_t itemId) const {
    const auto item = GetInventoryItem(itemId);
    const auto type = item ? item->Type() : nullptr;
    const auto configuration = Configuration();
    if (!type || !type->InventoryItemInfo || !configuration || !configuration->InventorySlots) return nullptr;
    const auto group = static_cast<int32_t>(type->InventoryItemInfo->Group);
    for (const auto& slot : configuration->InventorySlots) {
        const bool isForGroup = slot->InventoryItemGroups && slot->InventoryItemGroups.Contains(group);
        if (!isForGroup || !IsSlotFree(slot->Id)) continue;
        // The player's data may lack a configured slot. The loop then goes on instead of returning
        // null, because a later slot may suit the same group.
        if (auto playerSlot = GetSlot(slot->Id)) return playerSlot;
    }
    return nullptr;
}

/// Returns true if both items raise the attack, or both raise the defence.
static bool IsEqualBonusType(const InventoryItemTypeInfo& first, const InventoryItemTypeInfo& second) {
    // An item that raises both matches either kind: bonuses of 5 attack and 2 defence match an
    // item with only defence, but 5 attack and 0 defence don't.
    return (first.MinBaseAttackBonus > 0 && second.MinBaseAttackBonus > 0) ||
           (first.MinBaseDefenceBonus > 0 && second.MinBaseDefenceBonus > 0);
}

std::optional<int64_t> InventoryWrapper::GetSameGroupActiveItemId(const SceneObject& item) const {
    const auto type = item.Type();
    if (!type || !type->InventoryItemInfo) return {};
    const auto& itemInfo = *type->InventoryItemInfo;
    // Empty slots become null here, and the last filter drops them together with items that lack
    // type data. The lambdas further down rely on this, because they use the type without a check.
    const auto wornItems =
        SlotsOf(InventorySlotKind::Active)
            .Where(&InventorySlotInfo::IsActive)
            .Select([&](const auto& slot) { return GetInventoryItemBySlotId(slot->Id); })
            .Where([&](const auto& each) {
                const auto other = each ? each->Type() : nullptr;
                return other && other->InventoryItemInfo && other->InventoryItemInfo->Group == itemInfo.Group;
            });
    const auto sameBonusItems =
        wornItems.Where([&](const auto& each) { return IsEqualBonusType(*each->Type()->InventoryItemInfo, itemInfo); });
    // If no worn item shares the bonus, the first one in slot order is replaced. Suppose two
    // attack rings of rareness 1 and 3 and a defence ring of rareness 0 are worn: a new attack
    // ring replaces the one with rareness 1, because the defence ring is no longer a candidate.
    const auto itemToReplace =
        sameBonusItems.IsNullOrEmpty()
            ? wornItems.FirstOrDefault()
            : sameBonusItems.FindMin([](const auto& each) { return each->Type()->InventoryItemInfo->Rareness; });
    return itemToReplace ? std::optional(itemToReplace->Id) : std::nullopt;
}

bool InventoryWrapper::HasLockedSlots() const {
    const auto& data = GameData().InventoryData;
    // One locked slot is enough here, whereas GetLockedSlotsPrice() needs a full pack. With packs
    // of 5 and only 3 locked slots left, this returns true but there is no price.
    return Features()->Inventory->PurchaseStorageSlotCount > 0 && data && data->InventorySlotsById &&
           data->InventorySlotsById.Any([](const auto& slot) { return slot.Value->Locked; });
}

/// Slots are sold in packs, so the result is null if fewer locked slots are left than a pack contains.
Ref<Resources> InventoryWrapper::GetLockedSlotsPrice() const {
    if (Features()->Inventory->PurchaseStorageSlotCount <= 0) return nullptr;
    auto price = New<Resources>();
    // If slot 12 is the last unlocked one and a pack has 4 slots, the loop covers slots 13 to 16.
    const int32_t lastSlotId = LastUnlockedSlotId() + Features()->Inventory->PurchaseStorageSlotCount;
    for (int32_t id = LastUnlockedSlotId() + 1; id <= lastSlotId; ++id) {
        const auto slot = GetSlot(id);
        const auto slotInfo = Configuration()->GetSlot(id);
        // One unsuitable slot cancels the whole pack, so a partial sum is never returned.
        if (!slot || !slot->Locked || !slotInfo) return nullptr;
        // A slot without a price adds nothing. If the whole pack has no prices, the result is an
        // empty Resources object and not null.
        if (slotInfo->Price) price->Add(*slotInfo->Price);
    }
    return price;
}

int32_t InventoryWrapper::GetTemporaryItemQuantity() const {
    // Searches by slot instead of using IsSlotFree(), so that expired items, which still occupy
    // their slots, aren't counted.
    return SlotsOf(InventorySlotKind::TempStorage).Count([&](const auto& slot) {
        return GetInventoryItemBySlotId(slot->Id) != nullptr;
    });
}

int32_t InventoryWrapper::GetStorageItemQuantity() const {
    return SlotsOf(InventorySlotKind::Storage).Count([&](const auto& slot) { return !IsSlotFree(slot->Id); });
}

/// An effect can add further levels to an upgrade.
std::optional<int32_t> InventoryWrapper::GetPowerEffectNextLevel(const SceneObject& item) const {
    if (!item.IsInventoryItem()) return {};
    const int32_t nextLevel = item.Level() + 1, lastLevel = item.MaxLevel() - 1;  // the levels of items start at 0
    if (nextLevel > lastLevel) return {};
    const auto effect = Owner().Effect().GetActiveEffectForCurrentUser(EffectTypeId::InventoryItemUpgradeBonus);
    // An empty UsageLeft means that the effect has no limit on uses, so only a value of 0 or less
    // disables it.
    const bool isUsedUp = effect && effect->ActiveState->UsageLeft && *effect->ActiveState->UsageLeft <= 0;
    const int32_t addedLevels = effect && !isUsedUp ? ToInt32(effect->ActiveState->Power.value_or(0)) : 0;
    // From level 3 with a MaxLevel() of 10, an effect of power 2 leads to level 6: 4 for the
    // upgrade itself and 2 more. From level 8 the sum would be 11, so the result is capped at 9.
    return std::min(lastLevel, nextLevel + addedLevels);
}

std::optional<double> InventoryWrapper::GetUpgradePrice(const SceneObject& item) {
    // The price is stored with the level to be reached: an item at level 4 costs the DustPrice in
    // LevelInfos[5]. Levels added by an effect don't change the price. The item must have a type
    // with SaleableInfo.
    const int32_t next = item.Level() + 1;
    return next < item.MaxLevel() ? std::optional(item.Type()->SaleableInfo->LevelInfos[next]->DustPrice)
                                  : std::nullopt;
}

bool InventoryWrapper::CanDismantleNow() const {
    const auto& workers = Owner().InventoryDestroyers();
    // If nothing is being converted, the workers aren't checked at all. The last condition fails
    // for an empty value, which doesn't equal 0, so a conversion of usual length needs a free
    // worker.
    return !GetItemBeingDismantled() || workers.BusyWorkersCount() < workers.AvailableWorkersCount() ||
           GetFixedDismantlingSeconds() == 0;
}

std::optional<int64_t> InventoryWrapper::GetFixedDismantlingSeconds() const {
    // Checked before the effect, so the first conversion keeps its own duration even if an effect
    // could make it instant.
    if (Owner().Stats().DismantledInventoryItems() == 0) return Features()->Inventory->FirstDismantlingSeconds;
    if (Owner().Effect().CanUseEffect(EffectTypeId::InventoryItemInstantPowdering, EffectSource::All)) return 0;
    return std::nullopt;
}

/// Technologies, effects and buildings increase the amount.
double InventoryWrapper::GetDismantlingDustAmount(const SceneObject& item) const {
    // The item must have a type with item data and a ConstructionInfo, because both are used
    // without a check.
    const auto itemInfo = item.Type()->InventoryItemInfo;
    // GetLevelInfo() counts levels from 1, but the levels of items start at 0. So add 1.
    const auto levelInfo = itemInfo->GetLevelInfo(item.ConstructionInfo->Level + 1);
    if (!levelInfo) return 0;
    const double tierFactor =
        itemInfo->RequiredTier ? Owner().Technologies().GetDustBonusFactor(*itemInfo->RequiredTier) : 1;
    const double bonus =
        Owner().Effect().GetPowerEffect(EffectTypeId::ItemsDustBonus) + Owner().Sector().GetDustBonus();
    // The percentages are added to the tier factor, not multiplied by it. With a factor of 1.2, an
    // effect of 10 and a sector bonus of 5, the item yields 1.35 times its base amount, so 200
    // becomes 270.
    return (tierFactor + bonus / 100) * levelInfo->DismantlingDustAmount;
}

// Functions that change the inventory call this, while queries don't, so merely reading never
// makes HasData() true. It guarantees only the item dictionary; the dictionaries of slots and
// sealed items can still be null.
UserInventoryData& InventoryWrapper::Data() {
    auto& data = GameData().InventoryData;
    if (!data) data = New<UserInventoryData>();
    if (!data->InventoryItemsById) data->InventoryItemsById = Dictionary<int64_t, Ref<SceneObject>>::New();
    return *data;
}

void InventoryWrapper::AddDust(double amount) { Data().DustAmount += amount; }

void InventoryWrapper::UnlockSlots(int32_t count) {
    // A reference, so the loops below move the stored counter itself.
    auto& last = Data().LastUnlockedSlotId;
    // Only one of the two loops runs, depending on the sign. If slot 12 is the last unlocked one,
    // a count of 2 unlocks 13 and 14. A count of -2 then locks 14 and 13, and the counter is 12
    // again. This symmetry needs the increment before the access and the decrement after it. The
    // slots must exist in the player's data.
    for (; count > 0; --count) GetSlot(++last)->Locked = false;
    for (; count < 0; ++count) GetSlot(last--)->Locked = true;
    OnInventoryChanged.Enqueue();
}

/// Until the player unseals the item, only its rareness and the troops that it helps are known. The player's data also
/// contains how many items the player has received, in total and today. The server raises these numbers for each item,
/// so the client does this too.
int64_t InventoryWrapper::GiveInventoryChestItem(InventoryItemTier tier, InventoryItemRareness rareness,
                                                 int32_t slotId) {
    auto& data = Data();
    const DateTime now = GameData().NormalizationTime;
    const auto item =
        SceneObjectFactory::MakeInventoryChestItem(GameData().Account->Level, slotId, now, /*sealed=*/true);
    // The item takes the current number and the counter moves on, so the next item gets a
    // different id. The same id is the key in both dictionaries below.
    item->Id = data.NextInventoryItemId++;
    data.InventoryItemsById.Add(item->Id, item);
    // Data() doesn't create this dictionary, so the first sealed item has to.
    if (!data.SealedItemDataById) data.SealedItemDataById = Dictionary<int64_t, Ref<SealedInventoryItemData>>::New();
    data.SealedItemDataById.Add(
        item->Id, New<SealedInventoryItemData>(rareness, Configuration()->GetAffectedTroopsGroupIds(tier)));

    // Must come before LastGivenItemTime is overwritten, or the dates would always match. If the
    // player got 4 items yesterday, the count drops to 0 here and is 1 after this item.
    if (data.LastGivenItemTime.Date() != now.Date()) data.GivenItemCountToday = 0;
    data.LastGivenItemTime = now;
    ++data.GivenItemCount;
    ++data.GivenItemCountToday;
    return item->Id;
}

GivenItemCounts InventoryWrapper::GetGivenItemCounts() const {
    const auto& data = GameData().InventoryData;
    if (!data) return {};
    return {data->NextInventoryItemId, data->GivenItemCount, data->GivenItemCountToday, data->LastGivenItemTime};
}

// All four values belong together. If LastGivenItemTime kept today's date after an undo,
// GiveInventoryChestItem() wouldn't reset a restored count from an earlier day.
void InventoryWrapper::SetGivenItemCounts(const GivenItemCounts& counts) {
    auto& data = Data();
    data.NextInventoryItemId = counts.NextId;
    data.GivenItemCount = counts.Total;
    data.GivenItemCountToday = counts.Today;
    data.LastGivenItemTime = counts.LastTime;
}

bool InventoryWrapper::TryRemoveInventoryItem(int64_t id, bool removeSealedInfo) {
    auto& data = Data();
    const bool removed = data.InventoryItemsById.Remove(id);
    // With `removeSealedInfo`, the second removal decides the result. So false doesn't prove that
    // the item is still there: it may be gone while only its sealed data was missing. If the
    // dictionary of sealed data doesn't exist, the first result counts.
    return removed && removeSealedInfo && data.SealedItemDataById ? data.SealedItemDataById.Remove(id) : removed;
}

// Restores only the item. Sealed data that TryRemoveInventoryItem() has deleted doesn't come back,
// so pass false for `removeSealedInfo` if the removal may be undone.
bool InventoryWrapper::TryUndoInventoryItemRemove(const Ref<SceneObject>& item) {
    return Data().InventoryItemsById.TryAdd(item->Id, item);
}

}
