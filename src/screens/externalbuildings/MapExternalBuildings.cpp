#include "screens/externalbuildings/MapExternalBuildings.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingCommands.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/map/MapManager.h"
#include "model/map/MapRect.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapExternalBuildingContext, GlobalMapItemContext, nullptr,
    FIELD(Name), FIELD(Level), FIELD(IsCurrentUser), FIELD(IsBroken), FIELD(CollectAvailable))
VANTREL_TYPE(GlobalMapExternalSlotContext, GlobalMapItemContext, nullptr, FIELD(CanBuild))
VANTREL_TYPE(GlobalMapExternalBuildingsContext, RefreshableContext, nullptr, FIELD(Own), FIELD(Others), FIELD(Cells))

static void Tell(const char* key) { AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize(key)); }

static String NameOf(ExternalBuildingTypeId id) {
    const auto& configuration = StaticData::Current()->ExternalSlotsData;
    const auto type = configuration ? configuration->GetExternalBuildingType(id) : nullptr;
    return type ? LocalizedText::TextOf(type->Name) : String("");
}

void GlobalMapExternalBuildingContext::Set(const Ref<ExternalSlot>& own) {
    if (_own == own) return;
    _own = own;
    _note = nullptr;
    MarkAsDirtyAndResubscribe();
}

void GlobalMapExternalBuildingContext::Set(const Ref<ExternalSlotNote>& note) {
    if (_note == note) return;
    _note = note;
    _own = nullptr;
    MarkAsDirtyAndResubscribe();
}

void GlobalMapExternalBuildingContext::Subscribe(const UserReadGuard& user) {
    if (_own) Subscriber.Enable(user.ExternalBuildings().OnChanged);
}

void GlobalMapExternalBuildingContext::Refresh(const UserReadGuard& user) {
    IsCurrentUser.Set(_own != nullptr);
    if (_own) {
        const auto building = user.ExternalBuildings().GetBuildingBySlotId(_own->Id);
        if (!building) return;
        Position.Set(_own->Pos);
        Name.Set(NameOf(building->TypeId));
        Level.Set(building->ConstructionInfo->Level);
        IsBroken.Set(building->IsBroken);
        CollectAvailable.Set(building->BonusConstructionInfo() && !building->ProducedBonusesEmpty());
    } else if (_note && _note->BuildingInfo) {
        const auto& building = *_note->BuildingInfo;
        Position.Set(_note->MapPos);
        Name.Set(NameOf(building.BuildingTypeId));
        Level.Set(building.Level);
        IsBroken.Set(building.IsBroken);
        CollectAvailable.Set(false);
    }
}

void GlobalMapExternalBuildingContext::OpenMenu() {
    if (_own) return AppViewModel::Forms()->Open(FormType::ExternalBuildingForm, New<ExternalBuildingFormState>(_own->Id));
    const auto owner = AppModel::UserNotes()[_note->UserId];
    const bool isThere = owner && owner->ExternalSlots &&
                         owner->ExternalSlots.Any([this](const auto& slot) { return slot->SlotId == _note->SlotId; });
    if (!isThere) return Tell("popups-globalMapAlert-removedExternalBuilding");
    AppViewModel::Popups()->Open(PopupType::GlobalMapExternalBuildingMenuPopup, _note);
}

void GlobalMapExternalSlotContext::Set(const Ref<ExternalSlotCell>& cell) {
    _cell = cell;
    Position.Set(cell->Pos);
    CanBuild.Set(cell->CanBuild && !cell->HasBuilding);
}

void GlobalMapExternalSlotContext::OpenMenu() {
    if (_cell->HasBuilding) return Tell("popups-globalMapAlert-externalSlotHasBuilding");
    if (!_cell->CanBuild) return Tell("popups-globalMapAlert-badExternalSlot");
    AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize("popups-globalMapAlert-confirmUseExternalSlot"),
                                            DialogResult::Yes | DialogResult::No, [cell = _cell](DialogResult answer) {
                                                if (answer == DialogResult::Yes) cell->Use(cell->Pos);
                                            });
}

void GlobalMapExternalBuildingsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.Map().OnMapPosChanged);
}

void GlobalMapExternalBuildingsContext::Refresh(const UserReadGuard& user) {
    if (user.ExternalBuildings().HasData())
        Own->Set(user.ExternalBuildings().GetAllSlots());
    else
        Own->Clear();
    ShowCells(user);
}

void GlobalMapExternalBuildingsContext::ShowOthers(const List<Ref<const UserNote>>& owners) {
    auto slots = List<Ref<ExternalSlotNote>>::New();
    if (owners)
        for (const auto& owner : owners)
            if (owner->ExternalSlots && owner->Id != AppModel::UserId()) slots.AddRange(owner->ExternalSlots);
    Others->Set(slots);
}

void GlobalMapExternalBuildingsContext::BeginPlacing(ExternalBuildingTypeId type, std::optional<int32_t> buildingId) {
    _placed = {type, buildingId};
    MarkAsDirty();
}

static bool IsFree(MapPosStruct pos) {
    const auto& map = AppModel::Map();
    const auto size = map.GetMapSize(MapCacheTypeId::Map);
    const auto hole = map.GetMapMissingRect(MapCacheTypeId::Map);
    return (!size || MapRectStruct(*size).Contains(pos)) && !(hole && MapRectStruct(*hole).Contains(pos)) && MapHelper::ValiadatePoint(pos) &&
           MapManager::ValidateExternalSlot(pos);
}

void GlobalMapExternalBuildingsContext::ShowCells(const UserReadGuard& user) {
    if (!_placed || !user.MapPos()) return Cells->Clear();
    const MapPosStruct corner = MapPosStruct(*user.MapPos()) - 1;
    const auto slots = user.ExternalBuildings().GetAllSlots();
    auto cells = List<Ref<ExternalSlotCell>>::New();
    for (int32_t x = 0; x < 3; ++x)
        for (int32_t y = 0; y < 3; ++y) {
            const auto pos = corner + MapPosStruct(x, y);
            const bool hasBuilding = slots.Any([pos](const Ref<ExternalSlot>& slot) { return slot->Pos == pos; });
            cells.Add(New<ExternalSlotCell>(pos, hasBuilding, IsFree(pos), Action<MapPosStruct>(this, &GlobalMapExternalBuildingsContext::Place)));
        }
    Cells->Set(cells);
}

void GlobalMapExternalBuildingsContext::Place(MapPosStruct pos) {
    const auto placed = std::exchange(_placed, std::nullopt);
    if (!placed) return;
    MarkAsDirty();
    const auto place = New<MapPos>(pos.X, pos.Y);
    if (placed->Id)
        New<DeployExternalBuildingCmd>(*placed->Id, place)->Execute();
    else
        New<ConstructExternalBuildingCmd>(placed->Type, place)->Execute();
}

}
