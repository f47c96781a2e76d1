#include "extras/binding/PreviewBindings.h"

#include "base/Register.h"
#include "engine/input/Colliders.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(BuildingInnerAnimationDisabler, Component, FIELD(InfoControl), FIELD(BuildingAnimators))
VANTREL_TYPE(BuildingPreviewCameraConfigurator, Component, FIELD(CameraHolder))
VANTREL_TYPE(BuildingInfoPreviewBinding, PropertyBinding,
    FIELD(Configurator), FIELD(State), FIELD(Loader), FIELD(DisabledStates))
VANTREL_TYPE(UUIPreviewCameraStatesBinding::CameraState, Object,
    FIELD(Level), FIELD(FieldOfView), FIELD(NearClipPlane), FIELD(FarClipPlane), FIELD(Position), FIELD(Rotation))
VANTREL_TYPE(UUIPreviewCameraStatesBinding::StatesSet, Object, FIELD(BuildingId), FIELD(States))
VANTREL_TYPE(UUIPreviewCameraStatesBinding, NumericBinding, FIELD(LevelPath), FIELD(PreviewCamera), FIELD(States))
VANTREL_TYPE(UUIBuildingPreviewLoaderBinding, ModuleLoaderBinding, FIELD(BuildingsWithDifferentPreviews))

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

void UUIPreviewCameraStatesBinding::RegisterPaths() {
    RegisterPath(LevelPath);
    NumericBinding::RegisterPaths();
}
void UUIPreviewCameraStatesBinding::Bind() {
    _level = Follow(LevelPath);
    NumericBinding::Bind();
}
void UUIPreviewCameraStatesBinding::Unbind() {
    _level = {};
    NumericBinding::Unbind();
}
/// Places the camera so that the whole building is visible. A building can grow with its level, so each building has a
/// list of camera states for several levels.
void UUIPreviewCameraStatesBinding::ApplyNewValue(double buildingId) {
    const auto buildingStates =
        States.FirstOrDefault([=](const Ref<StatesSet>& each) { return each->BuildingId == buildingId; });
    if (!PreviewCamera || !buildingStates || buildingStates->States.Count() == 0) return;
    const int32_t level = PropertiesHelper::GetInt(_level);
    Ref<CameraState> chosen;
    // Choose the state with the highest level that the building has reached. If there is none, use the first state.
    for (const auto& state : buildingStates->States)
        if (state->Level <= level && (!chosen || state->Level > chosen->Level)) chosen = state;
    if (!chosen) chosen = buildingStates->States[0];
    PreviewCamera->FieldOfView = static_cast<float>(chosen->FieldOfView);
    PreviewCamera->NearClip = chosen->NearClipPlane;
    PreviewCamera->FarClip = chosen->FarClipPlane;
    PreviewCamera->Node()->Transform()->SetLocalPosition(chosen->Position);
    PreviewCamera->Node()->Transform()->SetLocalAngles(chosen->Rotation);
}

void UUIBuildingPreviewLoaderBinding::WhenEnabled() {
    ModuleLoaderBinding::WhenEnabled();
    if (ModuleLoader && !ModuleLoader->Instance) OnChange();
}
void UUIBuildingPreviewLoaderBinding::ApplyNewValue(const String& name) {
    const auto building = PropertiesHelper::GetText(Found());
    // 0 means that no building is chosen.
    if (building == "0") return;
    // Some buildings don't use their normal template in the preview, but a second one, whose name ends with "#".
    ModuleLoaderBinding::ApplyNewValue(BuildingsWithDifferentPreviews.Contains(building) ? name + "#" : name);
}

}
