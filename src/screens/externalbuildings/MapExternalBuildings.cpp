#include "screens/externalbuildings/MapExternalBuildings.h"

#include <algorithm>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingCommands.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/MapRect.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/controls/FollowNote.h"
#include "screens/controls/ShowMessage.h"
#include "screens/externalbuildings/ExternalBuildingSlotHelper.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/forms/FeatureStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/MapHelper.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapExternalBuildingContext, GlobalMapItemContext,
    FIELD(Name), FIELD(Level), FIELD(TypeId), FIELD(IsCurrentUser), FIELD(IsBroken), FIELD(CanRepair),
    FIELD(CollectAvailable), FIELD(UpgradeAvailable), FIELD(ShowAlarm), FIELD(Work), METHOD(OnRepair),
    METHOD(OnCollectResources))
VANTREL_TYPE(GlobalMapExternalSlotContext, GlobalMapItemContext, FIELD(CanBuild))
VANTREL_TYPE(GlobalMapExternalBuildingsContext, RefreshableContext,
    FIELD(Own), FIELD(Others), FIELD(Cells), FIELD(ExternalBuildingsEnable), FIELD(IsPlacing),
    FIELD(ExternalSlotsAvailableCount), FIELD(BrokenCount), FIELD(TimeToExpire), FIELD(ShowAdditionalSlotWarning))

static String GetName(ExternalBuildingTypeId id) {
    const auto& configuration = StaticData::Current()->ExternalSlotsData;
    const auto type = configuration ? configuration->GetExternalBuildingType(id) : nullptr;
    return type ? LocalizedText::TextOf(type->Name) : String("");
}

void GlobalMapExternalBuildingContext::Set(const Ref<ExternalSlot>& own) {
    if (_ownSlot == own) return;
    _ownSlot = own;
    _foreignSlot = nullptr;
    MarkAsDirtyAndResubscribe();
}

void GlobalMapExternalBuildingContext::Set(const Ref<ExternalSlotNote>& note) {
    if (_foreignSlot == note) return;
    _foreignSlot = note;
    _ownSlot = nullptr;
    MarkAsDirtyAndResubscribe();
}

/// Subscribes to changes of the outpost. It stands on `_ownSlot` if it belongs to the player, and otherwise on
/// `_foreignSlot`.
void GlobalMapExternalBuildingContext::Subscribe(const UserReadGuard& user) {
    if (_foreignSlot) FollowNote(Subscriber, AppModel::UserNotes(), _foreignSlot->UserId);
    if (!_ownSlot) return;
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    if (const auto building = user.ExternalBuildings().GetBuildingBySlotId(_ownSlot->Id))
        // `Buyable` also changes when the player can pay for the next level. The mark for an upgrade depends on this.
        Subscriber.Enable(building->Buyable().OnChanged);
}

void GlobalMapExternalBuildingContext::Show(ExternalBuildingTypeId type, int32_t level, bool isBroken) {
    _type = type;
    TypeId.Set(type);
    Name.Set(GetName(type));
    Level.Set(level);
    IsBroken.Set(isBroken);
    if (_ownSlot) Work->Set(type);
}

/// Returns true if this outpost will be moved to storage soon, because a temporary slot ends and the remaining slots
/// aren't enough for all outposts.
bool GlobalMapExternalBuildingContext::IsLosingSlot(const UserReadGuard& user, const ExternalBuilding& building) const {
    const int32_t endingSlots = ExternalBuildingSlotHelper::GetTemporarySlots(user).Count([&](const auto& slot) {
        return ExternalBuildingSlotHelper::IsAlmostOver(user, slot->ActiveState->Until);
    });
    if (endingSlots == 0) return false;
    const auto placedBuildings =
        user.ExternalBuildings().GetAllBuildings().Where([](const auto& each) { return each->SlotId.has_value(); });
    const int32_t remainingSlots = user.ExternalBuildings().GetCurrentSlotsLimit() - endingSlots;
    if (remainingSlots >= placedBuildings.Count()) return false;
    // The outpost with the lowest level is the first to lose its slot.
    const auto firstToLeave = placedBuildings.FindMin(
        [](const auto& each) { return std::tuple(each->ConstructionInfo->Level, *each->SlotId); });
    return firstToLeave->Id == building.Id;
}

/// Updates `_foreignSlot` from the owner's note, which contains the public data of the owner and of the owner's
/// outposts. Returns false if the slot isn't in the note any more.
bool GlobalMapExternalBuildingContext::UpdateForeignSlot() {
    const auto owner = AppModel::UserNotes()[_foreignSlot->UserId];
    if (!owner || !owner->ExternalSlots) return false;
    const auto currentNote =
        owner->ExternalSlots.FirstOrDefault([this](const auto& slot) { return slot->SlotId == _foreignSlot->SlotId; });
    if (currentNote) _foreignSlot = currentNote;
    return currentNote != nullptr;
}

/// Returns true if the player can pay for the next level of the outpost and nothing else prevents the upgrade.
static bool CanUpgradeNow(const UserReadGuard& user, const Ref<ExternalBuilding>& building) {
    const auto type = building->Type();
    const auto nextLevel = type ? type->GetLevelInfo(building->ConstructionInfo->Level + 1) : nullptr;
    const bool isAffordable =
        nextLevel && nextLevel->Price && user.ExternalBuildings().CanSubtractPrice(*nextLevel->Price);
    const bool isUpgradable = building->Buyable().Status == BuyableStatus::CanBeBought &&
                              !user.ExternalBuildings().IsConstructionInProgress() &&
                              ExternalBuildingsHelper::GetStatus(building).Status == BuildingStatus::Deployed;
    return isAffordable && isUpgradable;
}

/// Shows the outpost on the map.
void GlobalMapExternalBuildingContext::Refresh(const UserReadGuard& user) {
    IsCurrentUser.Set(_ownSlot != nullptr);
    if (_ownSlot)
        ShowOwn(user);
    else if (_foreignSlot)
        ShowForeign();
}

/// Shows another player's outpost. It has none of the marks for repair, production, upgrade and the end of its slot.
void GlobalMapExternalBuildingContext::ShowForeign() {
    if (!UpdateForeignSlot() || !_foreignSlot->BuildingInfo) return;
    const auto& building = *_foreignSlot->BuildingInfo;
    Position.Set(_foreignSlot->MapPos);
    _ownerPosition = MapPosStruct(AppModel::UserNotes()[_foreignSlot->UserId]->MapPos);
    Show(building.BuildingTypeId, building.Level, building.IsBroken);
    CanRepair.Set(false);
    CollectAvailable.Set(false);
    UpgradeAvailable.Set(false);
    ShowAlarm.Set(false);
}

/// Shows the player's own outpost, with marks for everything that the player should do about it.
void GlobalMapExternalBuildingContext::ShowOwn(const UserReadGuard& user) {
    const auto building = user.ExternalBuildings().GetBuildingBySlotId(_ownSlot->Id);
    if (!building) return;
    const int32_t level = building->ConstructionInfo->Level;
    _buildingId = building->Id;
    Position.Set(_ownSlot->Pos);
    _ownerPosition = MapPosStruct(user.MapPos());
    Show(building->TypeId, level, building->IsBroken);
    const bool isBeingRepaired = building->IsBroken && building->ConstructionInfo->ConstructionFinishTime;
    CanRepair.Set(building->IsBroken && !isBeingRepaired);
    CollectAvailable.Set(building->BonusConstructionInfo() && !building->ProducedBonusesEmpty());
    UpgradeAvailable.Set(CanUpgradeNow(user, building));
    ShowAlarm.Set(IsLosingSlot(user, *building));
}

void GlobalMapExternalBuildingContext::OnCollectResources() { ExternalBuildingsHelper::Collect(_type); }
void GlobalMapExternalBuildingContext::OnRepair() {
    if (CanRepair) Do(New<ReviveExternalBuildingCmd>(_buildingId));
}

void GlobalMapExternalBuildingContext::OpenMenu() {
    if (_ownSlot) return AppViewModel::Forms()->Open(New<ExternalBuildingFormState>(_ownSlot->Id));
    if (!UpdateForeignSlot()) return ShowMessage("popups-globalMapAlert-removedExternalBuilding");
    OpenPopup(PopupType::GlobalMapExternalBuildingMenuPopup, _foreignSlot);
}

void GlobalMapExternalSlotContext::Set(const Ref<ExternalSlotCell>& cell) {
    _cell = cell;
    Position.Set(cell->Pos);
    CanBuild.Set(cell->CanBuild && !cell->HasBuilding);
}

void GlobalMapExternalSlotContext::OpenMenu() {
    if (_cell->HasBuilding) return ShowMessage("popups-globalMapAlert-externalSlotHasBuilding");
    if (!_cell->CanBuild) return ShowMessage("popups-globalMapAlert-badExternalSlot");
    vantrel::Ask(Localized("popups-globalMapAlert-confirmUseExternalSlot"), [cell = _cell] { cell->Use(cell->Pos); });
}

void GlobalMapExternalBuildingsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.EnableOnNormalized(user);
}

// Watches the popups. If one opens while the player chooses a place for an outpost, the choice is cancelled.
void GlobalMapExternalBuildingsContext::OnEnabled() {
    AppViewModel::Popups()->PopupChanged().Subscribe(_onPopup);
    MainSceneManager::Map().MapUpdated.Subscribe(_onMapUpdated);
}
void GlobalMapExternalBuildingsContext::OnPopup(Link<IPopupState> popup) {
    if (popup && popup->IsOpened()) EndPlacing();
}
void GlobalMapExternalBuildingsContext::OnDisabled() {
    AppViewModel::Popups()->PopupChanged().Unsubscribe(_onPopup);
    MainSceneManager::Map().MapUpdated.Unsubscribe(_onMapUpdated);
    EndPlacing();
}

/// Shows the player's outposts and how many more the player can place. Also updates the warning about temporary slots,
/// and the cells for placing an outpost.
void GlobalMapExternalBuildingsContext::Refresh(const UserReadGuard& user) {
    if (user.ExternalBuildings().HasData())
        Own->Set(user.ExternalBuildings().GetAllSlots().Where(
            [&](const auto& slot) { return user.ExternalBuildings().GetBuildingBySlotId(slot->Id) != nullptr; }));
    else
        Own->Clear();
    BrokenCount.Set(user.ExternalBuildings().GetBrokenCount());
    ExternalBuildingsEnable.Set(Features()->ExternalSlots->BuildingsEnabled() && user.ExternalBuildings().HasData());
    if (ExternalBuildingsEnable) {
        const auto& slots = user.ExternalBuildings();
        // Each item for a permanent slot counts as a free slot, because the player can use the item now. Only a limited
        // number of these items can be used.
        const int32_t slotsFromItems =
            std::min(user.BlackMarket().GetItemsCount(static_cast<int32_t>(BlackMarketItemId::AdditionalExternalSlot)),
                     Features()->ExternalSlots->AdditionalSlotsCountLimit - slots.GetItemAdditionalSlotsCount());
        const int32_t freeSlots = slots.GetCurrentSlotsLimit() - slots.GetOccupiedSlotsCount();
        const int32_t availableCount = std::max(slotsFromItems, 0) + std::max(freeSlots, 0);
        ExternalSlotsAvailableCount.Set(availableCount > 0 ? vantrel::ToString(availableCount) : String(""));
    }
    ShowExpiry(user);
    ShowCells(user);
}

/// Shows when the first temporary slot ends, and a warning if this is soon.
void GlobalMapExternalBuildingsContext::ShowExpiry(const UserReadGuard& user) {
    const auto firstToEnd = ExternalBuildingSlotHelper::GetTemporarySlots(user).FirstOrDefault();
    ShowAdditionalSlotWarning.Set(firstToEnd &&
                                  ExternalBuildingSlotHelper::IsAlmostOver(user, firstToEnd->ActiveState->Until));
    TimeToExpire.Set(firstToEnd
                         ? FormatHelper::GetDateTimeString(firstToEnd->ActiveState->Until - user.Normalization().Time(),
                                                           DateFormatModes::Short, {.IgnoreWeeks = true})
                         : String(""));
}

void GlobalMapExternalBuildingsContext::ShowOthers(const List<Ref<const UserNote>>& owners) {
    auto slots = List<Ref<ExternalSlotNote>>::New();
    if (owners)
        for (const auto& owner : owners)
            if (owner->ExternalSlots && owner->Id != AppModel::UserId())
                slots.AddRange(
                    owner->ExternalSlots.Where([](const auto& slot) { return slot->MapPos && slot->BuildingInfo; }));
    Others->Set(slots);
}

void GlobalMapExternalBuildingsContext::BeginPlacing(ExternalBuildingTypeId type, std::optional<int32_t> buildingId) {
    _buildingToPlace = {type, buildingId};
    IsPlacing.Set(true);
    MarkAsDirty();
}

void GlobalMapExternalBuildingsContext::EndPlacing() {
    if (!IsPlacing) return;
    _buildingToPlace.reset();
    IsPlacing.Set(false);
    MarkAsDirty();
}

/// While the player chooses a place for an outpost, shows the 3 x 3 cells around the player's base. Otherwise shows
/// none.
void GlobalMapExternalBuildingsContext::ShowCells(const UserReadGuard& user) {
    if (!_buildingToPlace || !user.MapPos()) return Cells->Clear();
    constexpr int32_t CellsPerSide = 3;
    const MapPosStruct corner = MapPosStruct(*user.MapPos()) - 1;  // the base is in the middle
    const auto slots = user.ExternalBuildings().GetAllSlots();
    auto cells = List<Ref<ExternalSlotCell>>::New();
    for (int32_t x = 0; x < CellsPerSide; ++x)
        for (int32_t y = 0; y < CellsPerSide; ++y) {
            const auto pos = corner + MapPosStruct(x, y);
            const bool hasBuilding = slots.Any([pos](const Ref<ExternalSlot>& slot) { return slot->Pos == pos; });
            cells.Add(New<ExternalSlotCell>(pos, hasBuilding, ExternalBuildingSlotHelper::IsFree(user, pos),
                                            Action<MapPosStruct>(this, &GlobalMapExternalBuildingsContext::Place)));
        }
    Cells->Set(cells);
}

/// Places the outpost `_buildingToPlace` on this cell. An outpost with an id comes from storage and is moved to the
/// map. For an outpost without an id, the construction starts.
void GlobalMapExternalBuildingsContext::Place(MapPosStruct pos) {
    const auto building = _buildingToPlace;  // `EndPlacing` clears `_buildingToPlace`
    if (!building) return;
    EndPlacing();
    const auto place = New<MapPos>(pos.X, pos.Y);
    if (building->Id)
        New<DeployExternalBuildingCmd>(*building->Id, place)->Execute();
    else
        New<ConstructExternalBuildingCmd>(building->Type, place)->Execute();
}

}
