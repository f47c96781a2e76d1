#include "screens/profile/InventoryContexts.h"

#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/config/TroopsGroupId.h"
#include "model/heroes/InventoryItemCommands.h"
#include "model/heroes/InventorySlotCommands.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/VisitCommands.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/rules/BoostsHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/ShopSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(InventorySlotItem, SimpleContext, "Assets.Mobile.ViewModel.Base.Forms.UserInfo.InventorySlotItem",
             FIELD(Name), FIELD(Picture), FIELD(CurrentLevel), FIELD(Rareness), FIELD(Locked), FIELD(Selected), FIELD(ContainsItem),
             FIELD(Timer), METHOD(OnSelect))
VANTREL_TYPE(InventoryItemInfoContext, RefreshableContext,
             "Assets.Mobile.ViewModel.Base.Forms.UserInfo.InventoryItemInfoContext", FIELD(IsVisible), FIELD(Name),
             FIELD(Description), FIELD(Bonuses), FIELD(WornName), FIELD(WornBonuses), FIELD(LowLevelText),
             FIELD(ShowUseButton), FIELD(ShowTakeOffButton), FIELD(ShowUpgradeButton), FIELD(ShowDestroyButton),
             FIELD(ShowBoostButton), FIELD(ShowMoveButton), FIELD(ShowOpenButton), FIELD(ShowRemoveButton),
             FIELD(KeysQuantity), METHOD(OnUse), METHOD(OnTakeOff), METHOD(OnUpgrade), METHOD(OnDestroy),
             METHOD(OnBoost), METHOD(OnMoveToStore), METHOD(OnOpen), METHOD(OnRemove))
VANTREL_TYPE(InventoryBonusContext, SimpleContext, nullptr, FIELD(Name), FIELD(Attack), FIELD(Defence))
VANTREL_TYPE(CharacterInventoryContext, RefreshableContext,
             "Assets.Mobile.ViewModel.Vantrel.Forms.UserInfo.VantrelCharacterInventoryContext", FIELD(ActiveSlots),
             FIELD(MainStore), FIELD(TemporaryStore), FIELD(HasTemporaryItems), FIELD(InventoryBonuses),
             FIELD(ItemInfoContext), FIELD(DustQuantity), METHOD(OnSort), METHOD(OnChangeCharacter))
VANTREL_TYPE(VisitedInventoryContext, RefreshableContext, nullptr, FIELD(UserNote), FIELD(ActiveSlots),
             FIELD(InventoryBonuses), FIELD(IsLoading), FIELD(ItemName), FIELD(ItemDescription), FIELD(ItemBonuses))

template <class... Args>
static String Text(const char* key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}

static void Tell(const char* key) { AppViewModel::Dialogs()->OpenMessageBox(Text(key)); }

static InventorySlotKind KindOf(const SceneObject& item) {
    const auto slot = item.InventoryItemInfo->Slot();
    return slot ? slot->Kind : InventorySlotKind::Storage;
}

static String TextOf(InventoryItemRareness rareness) {
    static constexpr const char* Keys[] = {
        "forms-formHero_inventoryControlDescription_Common", "forms-formHero_inventoryControlDescription_Uncommon",
        "forms-formHero_inventoryControlDescription_Rare", "forms-formHero_inventoryControlDescription_Epic"};
    const auto index = static_cast<int32_t>(rareness);
    return index >= 0 && index < 4 ? Text(Keys[index]) : String("");
}

/// Each kind once: there are two groups of each.
static String NamesOf(const List<int32_t>& groups) {
    static constexpr const char* Keys[] = {"forms-common-troopsGroupIdInfantry", "forms-common-troopsOrderIdArtillery",
                                           "forms-common-troopsOrderIdArmoured", "forms-common-troopsOrderIdAerospace"};
    auto names = List<String>::New();
    for (int32_t kind = 0; kind < 4; ++kind)
        if (groups && (groups.Contains(2 * kind) || groups.Contains(2 * kind + 1))) names.Add(Text(Keys[kind]));
    return String::Join(", ", names);
}

/// "Infantry: +3% attack"
static String BonusesOf(const SceneObject& item) {
    const auto bonus = InventoryWrapperReadOnly::GetInventoryItemPowerBonus(item);
    const auto names = NamesOf(item.Type()->InventoryItemInfo->AffectedTroopsGroups);
    return bonus.AttackBonus > 0 ? Text("forms-formHero_attackBonus", names, bonus.AttackBonus)
                                 : Text("forms-formHero_defenceBonus", names, bonus.DefenseBonus);
}

static String DescriptionOf(const SceneObject& item) {
    return Text("forms-formHero_itemDescription", TextOf(item.Type()->InventoryItemInfo->Rareness), item.Level());
}

/// By how many kinds of troops a find is for: what it is called, and the technology of its keys.
struct FindKind {
    const char* Name;
    int32_t KeyTechnology;
};
static constexpr FindKind FindKinds[] = {{"forms-formHero_inventoryItemSealed_typeCaldrin", 1058},
                                         {"forms-formHero_inventoryItemSealed_typeOrks", 1062},
                                         {"forms-formHero_inventoryItemSealed_typeThornvale", 1065},
                                         {"forms-formHero_inventoryItemSealed_typeDragons", 1070}};

static const FindKind& KindOf(const SealedInventoryItemData& sealed) {
    return FindKinds[std::clamp(sealed.AffectedTroopsGroups ? sealed.AffectedTroopsGroups.Count() : 0, 1, 4) - 1];
}

// A slot.

int32_t InventorySlotItem::SlotId() const { return _state.Slot->Id; }

/// Until the item is done, or gone from a temporary slot.
static TimeSpan TimeLeft(const UserReadGuard& user, const SceneObject& item) {
    const auto now = user.Normalization().Time();
    if (KindOf(item) == InventorySlotKind::TempStorage)
        return item.InventoryItemInfo->IssueTime + AppModel::Settings().Features()->Inventory->StorageTime - now;
    const auto finish = ConstructionObjInfo::FinishTimeOf(item);
    return finish ? *finish - now : TimeSpan();
}

void InventorySlotItem::Set(const UserReadGuard& user, const State& state) {
    static constexpr const char* Groups[] = {"forms-formHero_group-weapon", "forms-formHero_group-helmet",
                                             "forms-formHero_group-shield", "forms-formHero_group-armour",
                                             "forms-formHero_group-gloves", "forms-formHero_group-boots",
                                             "forms-formHero_group-ring"};
    _state = state;
    const auto owned = InventoryWrapperReadOnly::GetSlot(SlotId(), state.Inventory);
    Locked.Set(owned && owned->Locked);
    const auto item = user.Inventory().GetInventoryItemBySlotId(SlotId(), state.Inventory);
    _itemId = item ? item->Id : 0;
    const auto type = item && !item->InventoryItemInfo->Sealed ? item->Type() : nullptr;
    const auto sealed = item ? InventoryWrapperReadOnly::GetSealedDataById(item->Id, state.Inventory) : nullptr;
    const auto& groups = state.Slot->InventoryItemGroups;
    ContainsItem.Set(item != nullptr);
    if (type)
        Name.Set(LocalizedText::TextOf(type->Name));
    else if (item)
        Name.Set(sealed ? Text(KindOf(*sealed).Name) : String(""));
    else if (Locked)
        Name.SetLocalizedValue("forms-formHero_lockedSlot");
    else
        Name.Set(groups && groups.Count() > 0 ? Text(Groups[groups[0]]) : String(""));
    if (item && !type)
        Picture.Set("Pictures/Rewards/Chest");
    else if (type || !groups.IsNullOrEmpty())
        Picture.Set(Format("Pictures/Equipment/{0}", type ? static_cast<int32_t>(type->InventoryItemInfo->Group) : groups[0]));
    else
        Picture.Set("");
    CurrentLevel.Set(type && item->Level() > 0 ? vantrel::ToString(item->Level()) : String(""));
    Rareness.Set(type     ? static_cast<int32_t>(type->InventoryItemInfo->Rareness)
                 : sealed ? static_cast<int32_t>(sealed->Rareness)
                          : -1);
    const auto left = item ? TimeLeft(user, *item) : TimeSpan();
    Timer.Set(left > TimeSpan() ? FormatHelper::GetDateTimeString(left, DateFormatModes::Short) : String(""));
}

// An item.

void InventoryItemInfoContext::Set(int64_t itemId) {
    _itemId = itemId;
    MarkAsDirty();
}

void InventoryItemInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
}

void InventoryItemInfoContext::Refresh(const UserReadGuard& user) {
    const auto item = user.Inventory().GetInventoryItem(_itemId);
    IsVisible.Set(item != nullptr);
    if (!item) return;
    const bool isSealed = item->InventoryItemInfo->Sealed;
    for (auto* text : {&Bonuses, &WornName, &WornBonuses, &LowLevelText}) text->Set("");
    for (auto* button : {&ShowUseButton, &ShowTakeOffButton, &ShowUpgradeButton, &ShowDestroyButton, &ShowBoostButton,
                         &ShowOpenButton, &ShowRemoveButton})
        button->Set(false);
    ShowMoveButton.Set(KindOf(*item) == InventorySlotKind::TempStorage);
    if (isSealed)
        ShowSealed(user, *item);
    else if (item->Type())
        ShowItem(user, *item);
}

static int32_t CountKeys(const UserReadGuard& user, const SealedInventoryItemData& sealed) {
    const bool hasUniversal = AppModel::Settings().Features()->BlackMarket->InventoryItemUniversalKeysEnabled;
    // Finds for more kinds of troops than there are keys open with universal ones only.
    const int32_t kinds = sealed.AffectedTroopsGroups ? sealed.AffectedTroopsGroups.Count() : 0;
    const int32_t technology = kinds > std::ssize(FindKinds) ? -1 : KindOf(sealed).KeyTechnology;
    return user.BlackMarket().GetItemsCount([&](const BlackMarketItem& item) {
        const auto& key = item.InventoryKeyData;
        return key && !item.IsInventoryChestItem() &&
               (key->RequiredTechnology == technology || (hasUniversal && key->RequiredTechnology == -1)) &&
               (key->Rareness == sealed.Rareness ||
                (hasUniversal && key->Rareness == InventoryItemRareness::AllRareness));
    });
}

void InventoryItemInfoContext::ShowSealed(const UserReadGuard& user, const SceneObject& item) {
    const auto sealed = user.Inventory().GetSealedDataById(item.Id);
    ShowRemoveButton.Set(true);
    if (!sealed) return void(Name.Set(""));
    Name.SetLocalizedValue(KindOf(*sealed).Name);
    Description.SetFormat("{0}: {1}", TextOf(sealed->Rareness), NamesOf(sealed->AffectedTroopsGroups));
    KeysQuantity.Set(CountKeys(user, *sealed));
    ShowOpenButton.Set(!ShowMoveButton && KeysQuantity > 0);
    if (KeysQuantity == 0) LowLevelText.SetLocalizedValue("forms-formHero_noKey");
}

void InventoryItemInfoContext::ShowItem(const UserReadGuard& user, const SceneObject& item) {
    const auto kind = KindOf(item);
    const auto& info = *item.InventoryItemInfo;
    const bool hasLevel = user.Experience().Level() >= info.MinUserLevel;
    Name.Set(LocalizedText::TextOf(item.Type()->Name));
    Description.Set(DescriptionOf(item));
    Bonuses.Set(BonusesOf(item));
    if (!hasLevel)
        LowLevelText.SetLocalizedValue("forms-formHero_inventoryControlDescription_targetLevel", info.MinUserLevel);
    ShowBoostButton.Set(item.InProgress());
    if (item.InProgress()) return;
    ShowUseButton.Set(kind != InventorySlotKind::Active && hasLevel);
    ShowTakeOffButton.Set(kind == InventorySlotKind::Active);
    ShowUpgradeButton.Set(kind != InventorySlotKind::TempStorage && item.Level() < item.MaxLevel() - 1);
    ShowDestroyButton.Set(kind == InventorySlotKind::Storage);
    if (kind != InventorySlotKind::Storage || user.Inventory().GetActiveSlot(item.Id)) return;
    const auto worn = user.Inventory().GetSameGroupActiveItemId(item);
    const auto other = worn ? user.Inventory().GetInventoryItem(*worn) : nullptr;
    if (!other || !other->Type()) return;
    WornName.SetLocalizedValue("forms-formHero_wornInstead", LocalizedText::TextOf(other->Type()->Name));
    WornBonuses.Set(BonusesOf(*other));
}

void InventoryItemInfoContext::OnUse() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto item = user.Inventory().GetInventoryItem(_itemId);
    if (!item) return;
    if (const auto slot = user.Inventory().GetActiveSlot(_itemId); slot && !slot->Locked)
        New<MoveInventoryItemToActiveSlotCmd>(_itemId, slot->Id)->Execute();
    else if (const auto worn = user.Inventory().GetSameGroupActiveItemId(*item);
             worn && KindOf(*item) == InventorySlotKind::Storage)
        New<SwapInventoryItemsCmd>(*worn, _itemId)->Execute();
    else
        Tell("forms-formHero_inventoryControlDescription_alertPutItem");
}

std::optional<int32_t> InventoryItemInfoContext::FindFreeSlot() {
    const auto slot = AppModel::ReadUserOrUseCurrent().Inventory().GetFreeStorageSlotId();
    if (!slot) Tell("forms-formHero_inventoryControlDescription_alertRemoveItem");
    return slot;
}

void InventoryItemInfoContext::OnTakeOff() {
    if (const auto slot = FindFreeSlot()) New<MoveInventoryItemFromActiveSlotCmd>(_itemId, *slot)->Execute();
}

void InventoryItemInfoContext::OnMoveToStore() {
    if (const auto slot = FindFreeSlot()) New<MoveInventoryItemToStorageSlotCmd>(_itemId, *slot)->Execute();
}

void InventoryItemInfoContext::OpenAction(bool isPowdering) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (!isPowdering && user.Inventory().GetUpgradingInventoryItem()) return Tell("forms-formHero_upgradeItemLimit");
    AppViewModel::Popups()->Open(PopupType::InventoryActionConfirmationPopup,
                                 New<InventoryActionState>(_itemId, isPowdering));
}

void InventoryItemInfoContext::OnBoost() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (const auto item = user.Inventory().GetInventoryItem(_itemId)) BoostsHelper::OpenBoostForm(UserRef(user, item));
}

void InventoryItemInfoContext::OnOpen() { New<UnsealInventoryItemCmd>(_itemId)->Execute(); }

void InventoryItemInfoContext::OnRemove() {
    AppViewModel::Dialogs()->OpenMessageBox(Text("forms-formHero_inventoryControlDescription_descriptionAlert"),
                                            DialogResult::Yes | DialogResult::No, [id = _itemId](DialogResult answer) {
                                                if (answer == DialogResult::Yes)
                                                    New<RemoveInventoryItemCmd>(id)->Execute();
                                            });
}

// All of them.

void InventoryBonusContext::Set(const State& state) {
    Name.SetLocalizedValue(state.Name);
    Attack.Set(state.Attack);
    Defence.Set(state.Defence);
}

/// Of all that is worn, for each kind of troops.
static List<InventoryBonusContext::State> BonusesOf(const Ref<UserInventoryData>& inventory) {
    auto bonuses = List<InventoryBonusContext::State>::New();
    for (const auto& [name, group] : {std::pair("forms-common-troopsGroupIdInfantry", TroopsGroupId::Infantry),
                                      std::pair("forms-common-troopsOrderIdArtillery", TroopsGroupId::Artillery),
                                      std::pair("forms-common-troopsOrderIdArmoured", TroopsGroupId::Armoured),
                                      std::pair("forms-common-troopsOrderIdAerospace", TroopsGroupId::Aerospace)}) {
        const auto bonus = InventoryWrapperReadOnly::GetPowerBonusByGroup(group, inventory);
        bonuses.Add({name, bonus.AttackBonus, bonus.DefenseBonus});
    }
    return bonuses;
}

static void MarkSelected(const ContextList<InventorySlotItem>& slots, int64_t itemId) {
    for (int32_t i = 0; i < slots.Count(); ++i) slots[i]->Selected.Set(itemId != 0 && slots[i]->ItemId() == itemId);
}

void CharacterInventoryContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
    Subscriber.EnableOnNormalized(user);
}

void CharacterInventoryContext::Refresh(const UserReadGuard& user) {
    const auto inventory = StaticData::Current()->InventoryData;
    if (!inventory || !user.Inventory().HasData()) return;
    const auto& data = user.RawGameData()->InventoryData;
    const auto show = [&](ContextList<InventorySlotItem>& list, const List<Ref<const InventorySlotInfo>>& slots) {
        list.Set(user, slots.Select([&](const auto& slot) {
            return InventorySlotItem::State{slot, data, {this, &CharacterInventoryContext::OnSlotClick}};
        }));
        MarkSelected(list, ItemInfoContext->ItemId());
    };
    show(*ActiveSlots, inventory->GetSlots(InventorySlotKind::Active));
    show(*MainStore, inventory->GetSlots(InventorySlotKind::Storage));
    // What goes first stands first, before the free slots.
    show(*TemporaryStore, inventory->GetSlots(InventorySlotKind::TempStorage).OrderBy([&](const auto& slot) {
        const auto item = user.Inventory().GetInventoryItemBySlotId(slot->Id);
        return std::tuple(item == nullptr, item ? item->InventoryItemInfo->IssueTime : DateTime());
    }));
    HasTemporaryItems.Set(TemporaryStore->Count() > 0 && (*TemporaryStore)[0]->ContainsItem);
    DustQuantity.Set(ToInt32(user.Inventory().DustAmount()));
    InventoryBonuses->Set(BonusesOf(data));
}

void CharacterInventoryContext::OnSlotClick(const InventorySlotItem& slot) {
    if (!slot.ContainsItem && slot.Locked) OfferSlots();
    ItemInfoContext->Set(slot.ItemId());
    MarkAsDirty();
}

void CharacterInventoryContext::OfferSlots() {
    const auto price = AppModel::ReadUserOrUseCurrent().Inventory().GetLockedSlotsPrice();
    if (!price) return;
    const auto count = AppModel::Settings().Features()->Inventory->PurchaseStorageSlotCount;
    const auto offer = New<PurchaseOfferState>();
    offer->Title = Text("popups-inventorySlotsUnlockPopup-slots", count);
    offer->Text = Text("forms-formHero_openSlotsDescription", count);
    offer->Price = price;
    offer->OnBuy = [] { New<BuyInventoryStorageSlotsCmd>()->Execute(); };
    AppViewModel::Popups()->Open(PopupType::SlotsUnlockPopup, offer);
}

void CharacterInventoryContext::OnChangeCharacter() { AppViewModel::Forms()->Open(FormType::ChooseCharacterForm); }

/// Sealed finds first, then the rarest and best.
void CharacterInventoryContext::OnSort() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto items =
        user.Inventory()
            .Items()
            .Where([](const auto& item) {
                return item->InventoryItemInfo->SlotId && KindOf(*item) == InventorySlotKind::Storage;
            })
            .OrderBy([](const auto& item) {
                const auto type = item->Type();
                return std::tuple(
                    !item->InventoryItemInfo->Sealed,
                    type && type->InventoryItemInfo ? -static_cast<int32_t>(type->InventoryItemInfo->Rareness) : 0,
                    -item->Level());
            });
    if (items.Count() < 2) return;
    auto places = Dictionary<int64_t, int32_t>::New();
    for (int32_t i = 0; i < items.Count(); ++i) places.Set(items[i]->Id, (*MainStore)[i]->SlotId());
    New<ReorderInventoryCmd>(places)->Execute();
}

// Another player's.

void VisitedInventoryContext::Set(int64_t userId) {
    if (userId == _userId) return;
    _userId = userId;
    _itemId = 0;
    _answer = nullptr;
    MarkAsDirty();
}

void VisitedInventoryContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void VisitedInventoryContext::Refresh(const UserReadGuard& user) {
    UserNote->Set(_userId);
    const bool isPlayer = _userId == user.Id();
    IsLoading.Set(!isPlayer && !_answer);
    const auto rules = StaticData::Current()->InventoryData;
    if (IsLoading || !rules) {
        ActiveSlots->Clear();
        InventoryBonuses->Clear();
        ShowItem(nullptr);
        return Load();
    }
    const auto& data = isPlayer ? user.RawGameData() : _answer->GameData;
    const Ref<UserInventoryData> inventory = data ? data->InventoryData : nullptr;
    ActiveSlots->Set(user, rules->GetSlots(InventorySlotKind::Active).Select([&](const auto& slot) {
        return InventorySlotItem::State{slot, inventory, {this, &VisitedInventoryContext::OnSlotClick}};
    }));
    MarkSelected(*ActiveSlots, _itemId);
    InventoryBonuses->Set(BonusesOf(inventory));
    ShowItem(inventory);
}

void VisitedInventoryContext::RefreshOnNormalized(const UserReadGuard&) {
    if (IsLoading) Load();  // the last request may have failed, or been for somebody else
}

void VisitedInventoryContext::Load() {
    if (_userId == 0 || !IsLoading || !_request->CanSend()) return;
    const auto cmd = New<GetUserGameDataCmd>(_userId);
    cmd->IfOk({this, &VisitedInventoryContext::OnLoaded});
    _request->Send(cmd);
}

void VisitedInventoryContext::OnLoaded(const Ref<GetUserGameDataCmd>& cmd) {
    const auto answer = cmd->Response()->Output();
    if (!answer || answer->UserId != _userId) return;
    _answer = answer;
    MarkAsDirty();
}

void VisitedInventoryContext::ShowItem(const Ref<UserInventoryData>& inventory) {
    const auto item = InventoryWrapperReadOnly::GetInventoryItem(_itemId, inventory);
    const bool isKnown = item && item->Type();
    ItemName.Set(isKnown ? LocalizedText::TextOf(item->Type()->Name) : String(""));
    ItemDescription.Set(isKnown ? DescriptionOf(*item) : String(""));
    ItemBonuses.Set(isKnown ? BonusesOf(*item) : String(""));
}

void VisitedInventoryContext::OnSlotClick(const InventorySlotItem& slot) {
    _itemId = slot.ItemId();
    MarkAsDirty();
}

}
