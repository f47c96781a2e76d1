#include "screens/scene/sectorview/BuildingExtras.h"

#include "base/Register.h"
#include "engine/input/Colliders.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(BuildingInnerAnimationDisabler, Component,
    "Assets.Mobile.Views.Base.Sector.BuildingInnerAnimationDisabler",
    FIELD(InfoControl), FIELD(BuildingAnimators))
VANTREL_TYPE(BuildingPreviewCameraConfigurator, Component,
    "Assets.Mobile.Views.Base.Buildings.BuildingPreviewCameraConfigurator", FIELD(CameraHolder))
VANTREL_TYPE(BuildingInfoPreviewBinding, PropertyBinding,
    "Assets.Mobile.Views.Base.Buildings.BuildingInfoPreviewBinding",
    FIELD(Configurator), FIELD(State), FIELD(Loader), FIELD(DisabledStates))

void BuildingInnerAnimationDisabler::WhenCreated() {
    if (InfoControl) InfoControl->OnBuildingStateChanged.Subscribe(_onState);
}
void BuildingInnerAnimationDisabler::WhenDestroyed() {
    if (InfoControl) InfoControl->OnBuildingStateChanged.Unsubscribe(_onState);
}

void BuildingPreviewCameraConfigurator::ProcessLoadedBuilding(const Link<SceneNode>& building) {
    const auto collider = building && CameraHolder && Node()->IsActive() ? building->GetBelow<BoxCollider>() : nullptr;
    if (!collider) return;
    const auto bounds = collider->WorldBounds();
    CameraHolder->Transform()->SetPosition((bounds.min + bounds.max) * 0.5f);
}

void BuildingInfoPreviewBinding::RegisterPaths() {
    PropertyBinding::RegisterPaths();
    RegisterPath(State);
}
void BuildingInfoPreviewBinding::Bind() {
    PropertyBinding::Bind();
    _state = Follow(State);
    if (Loader) Loader->Loaded.Subscribe(_onLoaded);
}
void BuildingInfoPreviewBinding::Unbind() {
    PropertyBinding::Unbind();
    _state = {};
    if (Loader) Loader->Loaded.Unsubscribe(_onLoaded);
}
/// Called after the building was loaded, and after its level or state has changed. Shows the building with this level
/// and state. If `DisabledStates` contains the state, shows the normal state instead.
void BuildingInfoPreviewBinding::OnChange() {
    const auto building = Loader && Loader->Instance ? Loader->Instance->Get<SectorBuildingControl>() : nullptr;
    const auto& level = Found();  // the property to which the binding's path leads
    if (building && level && _state) {
        if (building->Details) building->Details->SetActive(false);  // a preview shows no timer and no level
        const auto state = static_cast<BuildingState>(PropertiesHelper::GetInt(_state));
        building->Set(PropertiesHelper::GetInt(level), DisabledStates.Contains(state) ? BuildingState::Normal : state);
        if (Configurator) Configurator->ProcessLoadedBuilding(Loader->Instance);  // moves the camera to the building
    }
    PropertyBinding::OnChange();
}

}
