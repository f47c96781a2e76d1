#include "screens/profile/InventoryItemContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/InventoryItemCommands.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/profile/InventoryHelper.h"
#include "screens/rewards/DropRateDetailsProvider.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(InventoryItemInfoContext, RefreshableContext,
    FIELD(IsVisible), FIELD(Name), FIELD(Picture), FIELD(Description), FIELD(Bonuses), FIELD(WornName),
    FIELD(WornBonuses), FIELD(IsSelectedItemBetter), FIELD(LowLevelText), FIELD(ShowUseButton),
    FIELD(ShowTakeOffButton), FIELD(ShowUpgradeButton), FIELD(ShowDestroyButton), FIELD(ShowMoveButton), FIELD(Job),
    METHOD(OnUse), METHOD(OnTakeOff), METHOD(OnUpgrade), METHOD(OnDestroy), METHOD(OnMoveToStore))
VANTREL_TYPE(InventoryKeyItemContext, Context, FIELD(Name), FIELD(Quantity))
VANTREL_TYPE(InventoryChestInfoContext, RefreshableContext,
    FIELD(IsVisible), FIELD(Name), FIELD(Description), FIELD(DropRateInformation), FIELD(Keys), FIELD(ShowOpenButton),
    FIELD(ShowBuyKeyButton), FIELD(ShowMoveButton), METHOD(OnOpen), METHOD(OnBuyKey), METHOD(OnMoveToStore),
    METHOD(OnDestroy))
VANTREL_TYPE(InventoryKeysContext, RefreshableContext,
    FIELD(Keys), FIELD(Quantity), FIELD(ShowKeys), METHOD(OnOpenKeysInfo))

static InventorySlotKind KindOf(const SceneObject& item) {
    const auto slot = item.InventoryItemInfo->Slot();
    return slot ? slot->Kind : InventorySlotKind::Storage;
}

/// Returns a free storage slot. If the storage is full, tells the player to remove an item or to buy more slots, and
/// returns null.
static std::optional<int32_t> FindFreeSlot() {
    const auto user = AppModel::ReadUser();
    const auto slot = user.Inventory().GetFreeStorageSlotId();
    if (!slot)
        ShowMessage(user.Inventory().HasLockedSlots()
                        ? "forms-formHero_inventoryControlDescription_alertRemoveItem"
                        : "forms-formHero_inventoryControlDescription_noSlotsInStoreAlert");
    return slot;
}

void InventoryItemInfoContext::Set(int64_t itemId) {
    if (itemId != _itemId) ShowAnother();
    _itemId = itemId;
    MarkAsDirty();
}

void InventoryItemInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

/// Returns a text for the player that explains why the hero can't put the item on: the player's level is too low, or
/// the item is being upgraded. Returns "" if there is no such reason.
static String GetObstacle(const UserReadGuard& user, const SceneObject& item) {
    const int32_t requiredLevel = item.InventoryItemInfo->MinUserLevel;
    if (user.Experience().Level() < requiredLevel)
        return Localized("forms-formHero_inventoryControlDescription_targetLevel", requiredLevel);
    const bool isUpgrading = item.InProgress() && !item.DestructionInProgress();
    const bool isWorn = KindOf(item) == InventorySlotKind::Active;  // the hero keeps a worn item on during its upgrade
    return isUpgrading && !isWorn
               ? Localized("forms-formHero_inventoryControlDescription_alert_cannotUseItemInProgress")
               : String("");
}

/// Shows the selected item, and a button for each action that is possible with it. While an item is being upgraded or
/// turned into dust, the hero can't put it on.
void InventoryItemInfoContext::Refresh(const UserReadGuard& user) {
    const auto item = user.Inventory().GetInventoryItem(_itemId);
    IsVisible.Set(item && !item->InventoryItemInfo->Sealed && item->Type());
    Job->Set(user, IsVisible && item->InProgress() ? BoostState::For(UserRef(user, item)) : nullptr);
    _wornId = 0;
    if (!IsVisible) return;
    const auto kind = KindOf(*item);
    const auto& info = *item->InventoryItemInfo;
    const auto& type = *item->Type()->InventoryItemInfo;
    const bool isLevelEnough = user.Experience().Level() >= info.MinUserLevel, isIdle = !item->InProgress();
    Name.Set(LocalizedText::TextOf(item->Type()->Name));
    Picture.Set(InventoryHelper::GetPictureName(*item));
    Description.Set(String::Join(
        ", ", List{InventoryHelper::GetRarenessText(type.Rareness), InventoryHelper::GetTierTypeText(type.RequiredTier),
                   Localized("forms-common-level", item->Level())}
                  .Where([](const String& text) { return !String::IsNullOrEmpty(text); })));
    Bonuses.Set(InventoryHelper::GetBonusText(*item));
    LowLevelText.Set(GetObstacle(user, *item));
    // The button for destroying turns an item into dust. The hero must first take the item off. An item in the
    // temporary store must move to the main store before the player can upgrade or destroy it.
    ShowUseButton.Set(isIdle && kind != InventorySlotKind::Active && isLevelEnough);
    ShowTakeOffButton.Set(kind == InventorySlotKind::Active);
    const int32_t lastLevel = item->MaxLevel() - 1;  // the levels of items start at 0
    ShowUpgradeButton.Set(isIdle && kind != InventorySlotKind::TempStorage && item->Level() < lastLevel);
    ShowDestroyButton.Set(isIdle && kind == InventorySlotKind::Storage);
    ShowMoveButton.Set(kind == InventorySlotKind::TempStorage);
    ShowWorn(user, *item);
}

/// If the hero has no free slot for the selected item, shows the worn item that it would replace, and whether the
/// selected item is better. Only items from the main store are compared.
void InventoryItemInfoContext::ShowWorn(const UserReadGuard& user, const SceneObject& item) {
    const bool isComparable =
        ShowUseButton && KindOf(item) == InventorySlotKind::Storage && !user.Inventory().GetActiveSlot(item.Id);
    const auto id = isComparable ? user.Inventory().GetSameGroupActiveItemId(item) : std::nullopt;
    const auto worn = id ? user.Inventory().GetInventoryItem(*id) : nullptr;
    if (!worn || !worn->Type()) {
        WornName.Set("");
        WornBonuses.Set("");
        IsSelectedItemBetter.Set(false);
        return;
    }
    _wornId = worn->Id;
    WornName.SetLocalizedValue("forms-formHero_wornInstead", LocalizedText::TextOf(worn->Type()->Name));
    WornBonuses.Set(InventoryHelper::GetBonusText(*worn));
    // An item increases either the attack or the defence of some groups of troops. The selected item counts as better
    // only if it gives a higher bonus of the same type to the same number of groups.
    const auto wornBonus = InventoryWrapper::GetInventoryItemPowerBonus(*worn),
               selectedBonus = InventoryWrapper::GetInventoryItemPowerBonus(item);
    const auto countGroups = [](const SceneObject& each) {
        return each.Type()->InventoryItemInfo->AffectedTroopsGroups.Count();
    };
    const bool isAttack = selectedBonus.AttackBonus > 0;
    const bool haveSameType = isAttack == (wornBonus.AttackBonus > 0) && countGroups(*worn) == countGroups(item);
    const bool isSelectedStronger = isAttack ? selectedBonus.AttackBonus > wornBonus.AttackBonus
                                             : selectedBonus.DefenceBonus > wornBonus.DefenceBonus;
    IsSelectedItemBetter.Set(haveSameType && isSelectedStronger);
}

/// Returns the question whether the hero should take off an item that is being upgraded. The hero can't put it on again
/// until the upgrade has ended.
static Ref<AlertPopupContextState> GetTakeOffQuestion(const SceneObject& item) {
    return Warning(Localized("forms-formHero_takeOffQuestion", LocalizedText::TextOf(item.Type()->Name)));
}

/// Puts an item on the hero in place of a worn one, which moves to the main store.
static void Replace(int64_t wornId, int64_t itemId) {
    const auto user = AppModel::EditUser();
    const auto item = user.Inventory().GetInventoryItem(itemId);
    if (!item) return;
    if (KindOf(*item) == InventorySlotKind::Storage)
        user.Inventory().Storage().Swap(wornId, itemId);
    else if (const auto storageSlot = FindFreeSlot())  // an item from the temporary store first moves to the main store
        user.Inventory().Storage().MoveAndSwap(wornId, itemId, *storageSlot);
}

/// Puts the selected item on the hero. If no suitable slot is free, the item replaces a worn one, which moves to the
/// main store. Shows a message if this is impossible, because all suitable slots are locked or the main store is full.
void InventoryItemInfoContext::OnUse() {
    const auto user = AppModel::EditUser();
    const auto item = user.Inventory().GetInventoryItem(_itemId);
    if (!item) return;
    const auto wornId = user.Inventory().GetSameGroupActiveItemId(*item);
    const auto worn = wornId ? user.Inventory().GetInventoryItem(*wornId) : nullptr;
    const auto freeSlot = user.Inventory().GetActiveSlot(_itemId);
    if (freeSlot && !freeSlot->Locked)
        user.Inventory().Storage().Equip(_itemId, freeSlot->Id);
    else if (!worn)
        ShowMessage("forms-formHero_inventoryControlDescription_alertPutItem");
    else if (worn->InProgress())
        Ask(GetTakeOffQuestion(*worn), &Replace, worn->Id, _itemId);
    else
        Replace(worn->Id, _itemId);
}

static void Unequip(int64_t itemId) {
    if (const auto slot = FindFreeSlot()) AppModel::EditUser().Inventory().Storage().Unequip(itemId, *slot);
}

void InventoryItemInfoContext::OnTakeOff() {
    const auto item = AppModel::ReadUser().Inventory().GetInventoryItem(_itemId);
    if (item && item->InProgress())
        Ask(GetTakeOffQuestion(*item), &Unequip, _itemId);
    else
        Unequip(_itemId);
}

void InventoryItemInfoContext::OnMoveToStore() {
    if (const auto slot = FindFreeSlot()) AppModel::EditUser().Inventory().Storage().MoveToStorage(_itemId, *slot);
}

/// Opens the popup where the player confirms turning the item into dust (`isDismantling`) or upgrading it. Only one
/// item can be upgraded at a time. Turning an item into dust needs a free worker. If all are busy, opens a popup for
/// hiring another one or speeding up their work.
void InventoryItemInfoContext::OpenAction(bool isDismantling) {
    const auto user = AppModel::ReadUser();
    const auto item = user.Inventory().GetInventoryItem(_itemId);
    if (!item) return;
    if (!isDismantling && user.Inventory().GetUpgradingInventoryItem())
        return ShowMessage("forms-formHero_upgradeItemLimit");
    if (isDismantling && !user.Inventory().CanDismantleNow())
        return AppViewModel::Popups()->Open(New<ConstructionAvailabilityState>(UserRef(user, item)));
    AppViewModel::Popups()->Open(New<InventoryActionState>(_itemId, isDismantling));
}

void InventoryKeyItemContext::Set(const UserReadGuard& user, const Ref<const BlackMarketItem>& key) {
    Name.Set(LocalizedText::TextOf(key->Name));
    Quantity.Set(user.BlackMarket().GetItemsCount(key->Id));
}

void InventoryChestInfoContext::Set(int64_t itemId) {
    if (itemId != _itemId) ShowAnother();
    _itemId = itemId;
    MarkAsDirty();
}

void InventoryChestInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

/// Shows a locked chest and the keys that open it. The player must move a chest from the temporary store to the main
/// store before opening it.
void InventoryChestInfoContext::Refresh(const UserReadGuard& user) {
    const auto item = user.Inventory().GetInventoryItem(_itemId);
    const auto chest = item && item->InventoryItemInfo->Sealed ? user.Inventory().GetSealedDataById(_itemId) : nullptr;
    IsVisible.Set(chest != nullptr);
    if (!chest) return;
    Name.Set(InventoryHelper::GetChestName(*chest));
    Description.SetFormat("{0}: {1}", InventoryHelper::GetRarenessText(chest->Rareness),
                          InventoryHelper::GetTroopsText(chest->AffectedTroopsGroups));
    DropRateInformation.Set(DropRateDetailsProvider::GetDetailsForInventoryChest(chest->Rareness));
    const auto keys = InventoryHelper::GetKeysFor(*chest);
    Keys->Set(user, keys);
    const bool hasKey = keys.Any([&](const auto& key) { return user.BlackMarket().HasItems(key->Id); });
    ShowMoveButton.Set(KindOf(*item) == InventorySlotKind::TempStorage);
    ShowOpenButton.Set(!ShowMoveButton && hasKey);
    ShowBuyKeyButton.Set(!ShowMoveButton && !hasKey && InventoryHelper::FindKeyForSale(*chest));
}

void InventoryChestInfoContext::OnOpen() { Do(New<UnsealInventoryItemCmd>(_itemId)); }

/// Opens a popup that sells the cheapest key for the selected chest.
void InventoryChestInfoContext::OnBuyKey() {
    const auto user = AppModel::ReadUser();
    const auto chest = user.Inventory().GetSealedDataById(_itemId);
    const auto key = chest ? InventoryHelper::FindKeyForSale(*chest) : nullptr;
    if (!key) return;
    const auto offer = New<PurchaseOfferState>();
    offer->Title = LocalizedText::TextOf(key->Name);
    offer->Text = DropRateDetailsProvider::GetDetailsForInventoryChest(chest->Rareness);
    offer->Price = user.Shop().GetBlackMarketItemPrice(key->Id);
    offer->OnBuy = DoLater(New<BuyBlackMarketItemCmd>(key->Id, /*activate=*/false, /*count=*/1)->BlockUi());
    AppViewModel::Popups()->Open(PopupType::InventoryKeyBuyingPopup, offer);
}

void InventoryChestInfoContext::OnMoveToStore() {
    if (const auto slot = FindFreeSlot()) AppModel::EditUser().Inventory().Storage().MoveToStorage(_itemId, *slot);
}

void InventoryChestInfoContext::OnDestroy() {
    Ask(Warning(Localized("forms-formHero_inventoryControlDescription_descriptionAlert")),
        New<RemoveInventoryItemCmd>(_itemId));
}

void InventoryKeysContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.BlackMarket().ItemsChanged); }

/// Lists the keys for chests, and how many of each the player has. Keys that open all kinds of chests exist only on
/// some servers.
void InventoryKeysContext::Refresh(const UserReadGuard& user) {
    using enum InventoryKeyTypes;
    auto keys = InventoryHelper::Keys::New();
    for (const auto type : {HalvarkKey, OrcsKey, ThornvaleKey, DragonsKey, AllTiersKey, UniversalKey}) {
        const bool isForAllKinds = type == AllTiersKey || type == UniversalKey;
        if (isForAllKinds && !InventoryHelper::AreUniversalKeysEnabled()) continue;
        keys.AddRange(InventoryHelper::GetKeys(type));
    }
    Keys->Set(user, keys);
    Quantity.Set(keys.Sum([&](const auto& key) { return user.BlackMarket().GetItemsCount(key->Id); }));
}

}
