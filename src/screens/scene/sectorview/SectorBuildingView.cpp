#include "screens/scene/sectorview/SectorBuildingView.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUISectorBuildingView, VariableDataContext,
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
    if (_slot) _slot->Context->OnChange.Unsubscribe(_onContextChanged);
    _slot = slot;
    if (_slot) _slot->Context->OnChange.Subscribe(_onContextChanged);
    FollowBuilding();
}

/// Called when the slot has got a new context, for example because the player has built something there. Subscribes to
/// the new context and unsubscribes from the old one.
void UUISectorBuildingView::FollowBuilding() {
    if (_buildingContext) {
        _buildingContext->Building.OnChange.Unsubscribe(_onBuildingChanged);
        _buildingContext->State.OnChange.Unsubscribe(_onStateChanged);
    }
    _buildingContext = _slot ? _slot->Context->Value() : nullptr;
    if (!_buildingContext) return;
    _buildingContext->Building.OnChange.Subscribe(_onBuildingChanged);
    _buildingContext->State.OnChange.Subscribe(_onStateChanged);
    UpdateBuilding();
}

void UUISectorBuildingView::UpdateBuilding() {
    const auto info = _buildingContext->Building.Value();
    if (info && _buildingTypeId != info->TypeId) Load(info->TypeId);
    ShowBuilding();
}

/// Shows the building with its level and state. If the slot is empty, shows a marker (`Slot`). Also shows the marker if
/// the building has no look for its state, because otherwise the player would see nothing.
void UUISectorBuildingView::ShowBuilding() {
    const auto info = _buildingContext->Building.Value();
    if (_building) {
        _building->Node()->SetActive(info != nullptr);
        const auto state = _buildingContext->State.Value();
        // A new context first sets `Building` and then `State`. Between the two, use the state that `info` contains.
        const bool isStateKnown = state != BuildingState::None;
        if (info) _building->Set(info->Level, isStateKnown ? state : info->InitState);
    }
    if (Slot) Slot->SetActive(!info || !_building || !_building->IsBuildingActive());
}

/// Loads the model of a building type and then calls Place(). Uses the first of these models that exists: the model in
/// an asset bundle, the model in the program's own folder, or a general model for all types.
void UUISectorBuildingView::Load(int32_t typeId) {
    if (_building) _building->Node()->DestroyNow();
    _building = nullptr;
    _buildingTypeId = typeId;
    constexpr int32_t GeneralModel = 0;
    const auto name = Format(BuildingObjectNameFormat, typeId),
               generalName = Format(BuildingObjectNameFormat, GeneralModel);
    if (!_awaited.Ask({name, ResourcesPath + name, ResourcesPath + generalName}, /*isUrgent=*/false,
                      {this, &UUISectorBuildingView::Place}))
        Log.ErrorFormat("Failed to load building = {0}", name);
}

/// Adds the loaded model to the scene and shows the building's current level and state.
void UUISectorBuildingView::Place(const Link<SceneNode>& looks) {
    const auto node = looks->Clone(Node());
    node->SetLayerOfAll(Node()->Layer());
    _building = node->Get<SectorBuildingControl>();
    if (!_building) return Log.ErrorFormat("SectorBuildingControl not found: {0}", _buildingTypeId);
    _building->Clicked.Subscribe(_onClick);
    _building->EnableAnimation(_animationEnabled);
    if (_building->Details) _building->Details->SetActive(true);
    if (Context()) UpdateContext();  // fills the new model's texts and icons
    if (_buildingContext) ShowBuilding();
}

void UUISectorBuildingView::UpdateState() {
    if (_building) _building->SetState(_buildingContext->State);
}

void UUISectorBuildingView::EnableAnimation(bool value) {
    _animationEnabled = value;
    if (_building) _building->EnableAnimation(value);
}

void UUISectorBuildingView::Click() {
    if (_buildingContext) _buildingContext->Click();
}

}
