#include "screens/scene/sectorview/SectorBuildingView.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUISectorBuildingView, VariableDataContext, "Assets.Mobile.View.MainScene.Sector.UUISectorBuildingView",
    FIELD(SlotId), FIELD(FutureSlotId), FIELD(Slot), FIELD(BuildingObjectNameFormat), FIELD(ResourcesPath),
    METHOD(Click))

static constinit Logger Log("UUISectorBuildingView");

void UUISectorBuildingView::WhenCreated() {
    VariableDataContext::WhenCreated();
    if (const auto click = Slot ? Slot->Get<IClickHandler>() : nullptr) click->Clicked.Subscribe(_onClick);
}

void UUISectorBuildingView::WhenDestroyed() {
    Follow(nullptr);
    VariableDataContext::WhenDestroyed();
}

void UUISectorBuildingView::SetContext(const Ref<vantrel::Context>& context) {
    Follow(context.Cast<SectorBuildingContext>());
    VariableDataContext::SetContext(context);
}

void UUISectorBuildingView::Follow(const Ref<SectorBuildingContext>& slot) {
    if (_slot) _slot->Context->OnChange.Unsubscribe(_onInfoChanged);
    _slot = slot;
    if (_slot) _slot->Context->OnChange.Subscribe(_onInfoChanged);
    FollowInfo();
}

/// Follows the view model of the building that now stands on this place.
void UUISectorBuildingView::FollowInfo() {
    if (_info) {
        _info->Building.OnChange.Unsubscribe(_onBuildingChanged);
        _info->State.OnChange.Unsubscribe(_onStateChanged);
    }
    _info = _slot ? _slot->Context->Value() : nullptr;
    if (!_info) return;
    _info->Building.OnChange.Subscribe(_onBuildingChanged);
    _info->State.OnChange.Subscribe(_onStateChanged);
    UpdateBuilding();
}

void UUISectorBuildingView::UpdateBuilding() {
    const auto info = _info->Building.Value();
    if (info && _buildingTypeId != info->TypeId) Load(info->TypeId);
    ShowBuilding();
}

/// Shows the building, or the empty place if there is none.
void UUISectorBuildingView::ShowBuilding() {
    const auto info = _info->Building.Value();
    if (_building) {
        _building->Node()->SetActive(info != nullptr);
        const auto state = _info->State.Value();
        if (info) _building->Set(info->Level, state == BuildingState::None ? info->InitState : state);
    }
    if (Slot) Slot->SetActive(!info || !_building || !_building->IsBuildingActive());
}

/// Loads the model of a building type. Types without a model of their own get a general one.
void UUISectorBuildingView::Load(int32_t typeId) {
    if (_building) _building->Node()->DestroyNow();
    _building = nullptr;
    _buildingTypeId = typeId;
    const auto name = Format(BuildingObjectNameFormat, typeId), plain = Format(BuildingObjectNameFormat, 0);
    if (!_awaited.Ask({name, ResourcesPath + name, ResourcesPath + plain}, false,
                      {this, &UUISectorBuildingView::Place}))
        Log.ErrorFormat("Failed to load building = {0}", name);
}

/// Adds the loaded model to the scene.
void UUISectorBuildingView::Place(const Link<SceneNode>& looks) {
    const auto node = looks->Clone(Node());
    node->SetLayerOfAll(Node()->Layer());
    _building = node->Get<SectorBuildingControl>();
    if (!_building) return Log.ErrorFormat("SectorBuildingControl not found: {0}", _buildingTypeId);
    _building->Clicked.Subscribe(_onClick);
    _building->EnableAnimation(_animationEnabled);
    if (_building->Details) _building->Details->SetActive(true);
    if (Context()) UpdateContext();
    if (_info) ShowBuilding();
}

void UUISectorBuildingView::UpdateState() {
    if (_building) _building->SetState(_info->State);
}

void UUISectorBuildingView::EnableAnimation(bool value) {
    _animationEnabled = value;
    if (_building) _building->EnableAnimation(value);
}

void UUISectorBuildingView::Click() {
    if (_info) _info->Click();
}

}
