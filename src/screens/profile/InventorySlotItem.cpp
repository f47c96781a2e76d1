#include "screens/profile/InventorySlotItem.h"

#include "base/Register.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/profile/InventoryHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(InventorySlotItem, Context,
    FIELD(Name), FIELD(Picture), FIELD(CurrentLevel), FIELD(Rareness), FIELD(Mark), FIELD(Locked), FIELD(Selected),
    FIELD(ContainsItem), FIELD(CanTap), FIELD(SelectedForComparison), FIELD(Timer), METHOD(OnSelect))

int32_t InventorySlotItem::SlotId() const { return _state.Slot->Id; }

/// Returns the time that a slot shows. In the temporary store, this is the time until the item expires. In other slots,
/// it is the time until the item is upgraded or has become dust, or 0 if neither is happening.
static TimeSpan GetTimeLeft(const UserReadGuard& user, const SceneObject& item, InventorySlotKind kind) {
    const auto now = user.Normalization().Time();
    if (kind == InventorySlotKind::TempStorage)
        return item.InventoryItemInfo->IssueTime + Features()->Inventory->StorageTime - now;
    const auto finish = ConstructionObjInfo::FinishTimeOf(item);
    return finish ? *finish - now : TimeSpan();
}

/// Returns the small icon that a slot shows on its item, for example because the player has a key for this chest.
/// `remainingTime` is the time until the item is upgraded or has become dust.
static InventoryItemMark GetMark(const UserReadGuard& user, const SceneObject& item,
                                 const Ref<SealedInventoryItemData>& chest, TimeSpan remainingTime) {
    using enum InventoryItemMark;
    if (chest) {
        const auto hasKey = [&](const auto& key) { return user.BlackMarket().HasItems(key->Id); };
        return InventoryHelper::GetKeysFor(*chest).Any(hasKey) ? HasKey : None;
    }
    if (item.InProgress()) {
        // The player can finish the last minutes of the work on an item for free.
        if (remainingTime <= user.Shop().GetFreeBoostMinutes()) return FreeToFinish;
        return item.DestructionInProgress() ? TurningToDust : Upgrading;
    }
    return user.Experience().Level() < item.InventoryItemInfo->MinUserLevel ? NeedsLevel : None;
}

/// Shows the item in this slot. If the slot is empty, shows what type of item the hero can wear there, for example a
/// helmet.
void InventorySlotItem::Set(const UserReadGuard& user, const State& state) {
    static constexpr const char* Groups[] = {"forms-formHero_group-weapon", "forms-formHero_group-helmet",
                                             "forms-formHero_group-shield", "forms-formHero_group-armour",
                                             "forms-formHero_group-gloves", "forms-formHero_group-boots",
                                             "forms-formHero_group-ring"};
    _state = state;
    const auto owned = InventoryWrapper::GetSlot(SlotId(), state.Inventory);
    Locked.Set(owned && owned->Locked);
    const auto item = user.Inventory().GetInventoryItemBySlotId(SlotId(), state.Inventory);
    _itemId = item ? item->Id : 0;
    const auto type = item && !item->InventoryItemInfo->Sealed ? item->Type() : nullptr;
    const auto chest = item && item->InventoryItemInfo->Sealed
                           ? InventoryWrapper::GetSealedDataById(item->Id, state.Inventory)
                           : nullptr;
    const auto& groups = state.Slot->InventoryItemGroups;
    ContainsItem.Set(item != nullptr);
    CanTap.Set(item || !Locked || user.Inventory().GetLockedSlotsPrice());
    if (type)
        Name.Set(LocalizedText::TextOf(type->Name));
    else if (item)
        Name.Set(chest ? InventoryHelper::GetChestName(*chest) : String(""));
    else if (Locked)
        Name.SetLocalizedValue("forms-formHero_lockedSlot");
    else
        Name.Set(groups && groups.Count() > 0 ? Localized(Groups[groups[0]]) : String(""));
    if (item && !type)
        Picture.Set("Pictures/Rewards/Chest");
    else if (type || !groups.IsNullOrEmpty())
        Picture.Set(
            Format("Pictures/Equipment/{0}", type ? static_cast<int32_t>(type->InventoryItemInfo->Group) : groups[0]));
    else
        Picture.Set("");
    CurrentLevel.Set(type && item->Level() > 0 ? Format("{0}", item->Level()) : String(""));
    constexpr int32_t NoRareness = -1;
    if (type)
        Rareness.Set(type->InventoryItemInfo->Rareness);
    else
        Rareness.Set(chest ? static_cast<int32_t>(chest->Rareness) : NoRareness);
    // Times and marks are shown only for the player's own items.
    const auto remainingTime = item && state.IsOwn ? GetTimeLeft(user, *item, state.Slot->Kind) : TimeSpan();
    Timer.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::Short));
    Mark.Set(item && state.IsOwn ? GetMark(user, *item, chest, remainingTime) : InventoryItemMark::None);
}

void InventorySlotItem::Select(const ContextList<InventorySlotItem>& slots, int64_t itemId, int64_t comparedId) {
    for (int32_t i = 0; i < slots.Count(); ++i) {
        const auto id = slots[i]->ItemId();
        slots[i]->Selected.Set(id != 0 && id == itemId);
        slots[i]->SelectedForComparison.Set(id != 0 && id == comparedId);
    }
}

}
