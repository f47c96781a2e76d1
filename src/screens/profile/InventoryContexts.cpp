#include "screens/profile/InventoryContexts.h"

#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/army/TroopsGroupId.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/heroes/InventorySlotCommands.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/GetUserGameDataCmd.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/market/MarketOffers.h"
#include "screens/profile/InventoryHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(InventoryBonusContext, Context, FIELD(Name), FIELD(Attack), FIELD(Defence))
VANTREL_TYPE(CharacterInventoryContext, RefreshableContext,
    FIELD(ActiveSlots), FIELD(MainStore), FIELD(TemporaryStore), FIELD(StoreItemQuantity), FIELD(TemporaryItemQuantity),
    FIELD(InventoryBonuses), FIELD(ItemInfoContext), FIELD(ChestInfoContext), FIELD(KeysContext), FIELD(Breaker),
    FIELD(DustQuantity), FIELD(UserNote), FIELD(CharacterId), FIELD(HeroLevel), FIELD(AllianceEmblem),
    FIELD(HasAnAlliance), FIELD(CanBuyHeroItems), FIELD(ShowEmptySlotInfo), FIELD(HasSelection),
    METHOD(OnCloseInfoView), METHOD(OnSort), METHOD(OnChangeCharacter), METHOD(OnChangeName), METHOD(GoToBlackMarket),
    METHOD(OnRadarClick))
VANTREL_TYPE(InventoryBreakerContext, RefreshableContext,
    FIELD(BreakerTime), FIELD(CanHire), FIELD(IsThere), FIELD(BreakerInfo), METHOD(BreakerClick))
VANTREL_TYPE(VisitedInventoryContext, RefreshableContext,
    FIELD(UserNote), FIELD(ActiveSlots), FIELD(InventoryBonuses), FIELD(IsLoading), FIELD(ItemName),
    FIELD(ItemDescription), FIELD(ItemBonuses))

void InventoryBonusContext::Set(const State& state) {
    Name.SetLocalizedValue(state.Name);
    Attack.Set(state.Attack);
    Defence.Set(state.Defence);
}

/// The items that a hero wears make troops stronger. Returns their total attack and defence bonus for each group of
/// troops.
static List<InventoryBonusContext::State> BonusesOf(const Ref<UserInventoryData>& inventory) {
    using enum TroopsGroupId;
    auto bonuses = List<InventoryBonusContext::State>::New();
    for (const auto group : {Infantry, Artillery, Armoured, Aerospace}) {
        const auto bonus = InventoryWrapper::GetPowerBonusByGroup(group, inventory);
        bonuses.Add({TroopsLocalizationHelper::GetTroopsGroupIdTitle(group), bonus.AttackBonus, bonus.DefenceBonus});
    }
    return bonuses;
}

/// Returns the slots for items that the hero wears. Each slot accepts certain groups of items, for example helmets. A
/// slot that accepts no group would always be empty, so it is left out.
static List<Ref<const InventorySlotInfo>> GetActiveSlots() {
    return StaticData::Current()->InventoryData->GetSlots(InventorySlotKind::Active).Where([](const auto& slot) {
        return !slot->InventoryItemGroups.IsNullOrEmpty();
    });
}

void InventoryBreakerContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.InventoryDestroyers().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Destroyers are the workers who turn items into dust. Shows how long the player's temporary destroyer stays, and
/// whether the player can hire one.
void InventoryBreakerContext::Refresh(const UserReadGuard& user) {
    constexpr auto Type = WorkerTypes::DestroyWorker;
    const auto endTimes = user.InventoryDestroyers().GetAdditional();  // when the temporary destroyers leave
    const bool hasTemporary = endTimes.Count() > 0;
    BreakerTime.Set(hasTemporary ? FormatHelper::GetDateTimeString(endTimes[0] - user.Normalization().Time(),
                                                                   DateFormatModes::Short)
                                 : String(""));
    CanHire.Set(ConstructionWorkerHelper::CanHire(user, Type));
    IsThere.Set(CanHire || hasTemporary);
    // The player hires a destroyer with an item from the black market. If the player already owns such an item, the
    // button says "Activate" instead of "Hire".
    const bool ownsItemForHiring = ConstructionWorkerHelper::GetItemsCount(user, Type) > 0;
    BreakerInfo.SetLocalizedValue(ownsItemForHiring ? "forms-userInfo-destroyerInfo-activateDestroyer"
                                                    : "forms-userInfo-destroyerInfo-getDestroyer");
}

void InventoryBreakerContext::BreakerClick() {
    ConstructionWorkerHelper::BuyAdditionalWorker(WorkerTypes::DestroyWorker);
}

void CharacterInventoryContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
    Subscriber.Enable(user.Character().OnCharacterChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows the player's hero, the worn and the stored items, and the bonuses of the worn ones. An item in the temporary
/// store can expire. If the selected item has expired, closes its description.
void CharacterInventoryContext::Refresh(const UserReadGuard& user) {
    const auto note = AppModel::UserNotes()[user.Id()];
    UserNote->Set(note);
    const auto hero = user.Character().GetCurrentCharacter();
    CharacterId.Set(hero ? hero->Id : 0);
    const auto alliance = note && note->AllianceId ? AppModel::AllianceNotes()[*note->AllianceId] : nullptr;
    HasAnAlliance.Set(alliance != nullptr);
    if (alliance) AllianceEmblem->Set(alliance->Logo, alliance->Id, alliance->Name);
    if (!StaticData::Current()->InventoryData || !user.Inventory().HasData()) return;
    ShowSlots(user);
    StoreItemQuantity.Set(user.Inventory().GetStorageItemQuantity());
    TemporaryItemQuantity.Set(user.Inventory().GetTemporaryItemQuantity());
    DustQuantity.Set(ToInt32(user.Inventory().DustAmount()));
    InventoryBonuses->Set(BonusesOf(user.RawGameData()->InventoryData));
    const auto selectedItem = user.Inventory().GetInventoryItem(ItemInfoContext->ItemId());
    const bool hasExpired = selectedItem && user.Inventory().ItemExpired(
                                                *selectedItem, selectedItem->InventoryItemInfo->SlotId.value_or(0));
    if (hasExpired) return OnCloseInfoView();  // this also causes a new refresh
    HasSelection.Set(ShowEmptySlotInfo || selectedItem);
    CanBuyHeroItems.Set(MarketOffers::Get(user, Categories::Artefacts, MarketView::BuyableItems).Count() > 0);
}

/// Shows the items that the hero wears, and the items in the main store and in the temporary store.
void CharacterInventoryContext::ShowSlots(const UserReadGuard& user) {
    const auto inventory = StaticData::Current()->InventoryData;
    const auto& data = user.RawGameData()->InventoryData;
    const auto show = [&](ContextList<InventorySlotItem>& list, const List<Ref<const InventorySlotInfo>>& slots) {
        list.Set(user, slots.Select([&](const auto& slot) {
            return InventorySlotItem::State{
                slot, data, /*IsOwn=*/true, {this, &CharacterInventoryContext::OnSlotClick}};
        }));
        InventorySlotItem::Select(list, ItemInfoContext->ItemId(), ItemInfoContext->WornId());
    };
    show(*ActiveSlots, GetActiveSlots());
    show(*MainStore, inventory->GetSlots(InventorySlotKind::Storage));
    // Items that expire first are shown first. Empty slots are last.
    show(*TemporaryStore, inventory->GetSlots(InventorySlotKind::TempStorage).OrderBy([&](const auto& slot) {
        const auto item = user.Inventory().GetInventoryItemBySlotId(slot->Id);
        return std::tuple(item == nullptr, item ? item->InventoryItemInfo->IssueTime : DateTime());
    }));
}

void CharacterInventoryContext::OnSlotClick(const InventorySlotItem& slot) {
    if (!slot.ContainsItem && slot.Locked) OfferSlots();
    Select(slot.ItemId(), !slot.ContainsItem && !slot.Locked);
}

void CharacterInventoryContext::Select(int64_t itemId, bool isEmptySlot) {
    ShowEmptySlotInfo.Set(isEmptySlot);
    ItemInfoContext->Set(itemId);
    ChestInfoContext->Set(itemId);
    MarkAsDirty();
}

void CharacterInventoryContext::OnCloseInfoView() { Select(0, /*isEmptySlot=*/false); }

/// Opens a popup that sells more slots of the main store. Does nothing if no more slots are for sale.
void CharacterInventoryContext::OfferSlots() {
    const auto price = AppModel::ReadUser().Inventory().GetLockedSlotsPrice();
    if (!price) return;
    const auto count = Features()->Inventory->PurchaseStorageSlotCount;
    const auto offer = New<PurchaseOfferState>();
    offer->Title = Localized("popups-inventorySlotsUnlockPopup-slots", count);
    offer->Text = Localized("forms-formHero_openSlotsDescription", count);
    offer->Price = price;
    offer->OnBuy = DoLater(New<BuyInventoryStorageSlotsCmd>()->BlockUi());
    AppViewModel::Popups()->Open(PopupType::SlotsUnlockPopup, offer);
}

void CharacterInventoryContext::OnChangeCharacter() { AppViewModel::Forms()->Open(FormType::ChooseCharacterForm); }
void CharacterInventoryContext::OnChangeName() { AppViewModel::Popups()->Open(PopupType::ChangeNamePopup); }
void CharacterInventoryContext::GoToBlackMarket() {
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::Artefacts));
}
void CharacterInventoryContext::OnRadarClick() { LocationsHelper::OpenRaids(); }

/// Sorts the main store: first chests, then other items, then empty slots. Rarer items come before more common ones.
/// Items of the same rarity are sorted by level, the highest first.
void CharacterInventoryContext::OnSort() {
    auto user = AppModel::EditUser();
    auto& inventory = user.Inventory();
    inventory.Storage().Reorder([&](const auto& items) {
        return items.OrderBy([&](const auto& item) {
            enum Kind { Chest, Other, Empty };
            if (!item) return std::tuple(Empty, 0, 0);
            const auto chest = item->InventoryItemInfo->Sealed ? inventory.GetSealedDataById(item->Id) : nullptr;
            const auto type = item->Type();
            InventoryItemRareness rareness{};
            if (chest)
                rareness = chest->Rareness;
            else if (type && type->InventoryItemInfo)
                rareness = type->InventoryItemInfo->Rareness;
            return std::tuple(chest ? Chest : Other, -static_cast<int32_t>(rareness), -item->Level());
        });
    });
    inventory.Storage().Save();
}

void VisitedInventoryContext::Set(int64_t userId) {
    if (userId == _userId) return;
    _userId = userId;
    _itemId = 0;
    _loadedData = nullptr;
    MarkAsDirty();
}

void VisitedInventoryContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

/// Shows the items that a hero wears. For another player's hero, requests the items if the server hasn't sent them yet.
void VisitedInventoryContext::Refresh(const UserReadGuard& user) {
    UserNote->Set(_userId);
    const bool isOwnHero = _userId == user.Id();
    IsLoading.Set(!isOwnHero && !_loadedData);
    const auto rules = StaticData::Current()->InventoryData;
    if (IsLoading || !rules) {
        ActiveSlots->Clear();
        InventoryBonuses->Clear();
        ShowItem(nullptr);
        return Load();
    }
    const auto& data = isOwnHero ? user.RawGameData() : _loadedData->GameData;
    const Ref<UserInventoryData> inventory = data ? data->InventoryData : nullptr;
    ActiveSlots->Set(user, GetActiveSlots().Select([&](const auto& slot) {
        return InventorySlotItem::State{
            slot, inventory, /*IsOwn=*/false, {this, &VisitedInventoryContext::OnSlotClick}};
    }));
    InventorySlotItem::Select(*ActiveSlots, _itemId);
    InventoryBonuses->Set(BonusesOf(inventory));
    ShowItem(inventory);
}

void VisitedInventoryContext::RefreshOnNormalized(const UserReadGuard&) {
    if (IsLoading) Load();  // the last request may have failed or may have been about another player
}

void VisitedInventoryContext::Load() {
    if (_userId == 0 || !IsLoading || !_request->CanSend()) return;
    const auto cmd = New<GetUserGameDataCmd>(_userId);
    cmd->IfOk({this, &VisitedInventoryContext::OnLoaded});
    _request->Send(cmd);
}

void VisitedInventoryContext::OnLoaded(const Ref<GetUserGameDataCmd>& cmd) {
    const auto answer = cmd->Response()->Output();
    if (!answer) return _request->Fail();  // avoids a new request every second
    if (answer->UserId != _userId) return;
    _loadedData = answer;
    MarkAsDirty();
}

/// Shows the name, rarity, level and bonus of the item that the player has tapped. Shows nothing if no item is
/// selected.
void VisitedInventoryContext::ShowItem(const Ref<UserInventoryData>& inventory) {
    const auto item = InventoryWrapper::GetInventoryItem(_itemId, inventory);
    const bool isKnown = item && item->Type();
    ItemName.Set(isKnown ? LocalizedText::TextOf(item->Type()->Name) : String(""));
    ItemDescription.Set(isKnown ? Localized("forms-formHero_itemDescription",
                                            InventoryHelper::GetRarenessText(item->Type()->InventoryItemInfo->Rareness),
                                            item->Level())
                                : String(""));
    ItemBonuses.Set(isKnown ? InventoryHelper::GetBonusText(*item) : String(""));
}

void VisitedInventoryContext::OnSlotClick(const InventorySlotItem& slot) {
    _itemId = slot.ItemId();
    MarkAsDirty();
}

}
