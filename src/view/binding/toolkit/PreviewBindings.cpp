#include "view/binding/toolkit/PreviewBindings.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(UUIPreviewCameraStatesBinding::CameraState, Object,
    "Assets.Mobile.Views.EngineUI.Bindings.UI.UUIPreviewCameraStatesBinding+CameraState", FIELD(Level),
    FIELD(FieldOfView), FIELD(NearClipPlane), FIELD(FarClipPlane), FIELD(Position), FIELD(Rotation))
VANTREL_TYPE(UUIPreviewCameraStatesBinding::StatesSet, Object,
    "Assets.Mobile.Views.EngineUI.Bindings.UI.UUIPreviewCameraStatesBinding+StatesSet",
    FIELD(BuildingId), FIELD(States))
VANTREL_TYPE(UUIPreviewCameraStatesBinding, NumericBinding,
    "Assets.Mobile.Views.EngineUI.Bindings.UI.UUIPreviewCameraStatesBinding", FIELD(LevelPath), FIELD(PreviewCamera),
    FIELD(States))
VANTREL_TYPE(UUIBuildingPreviewLoaderBinding, ModuleLoaderBinding,
    "Assets.Mobile.Views.EngineUI.Bindings.UI.UUIBuildingPreviewLoaderBinding", FIELD(BuildingsWithDifferentPreviews))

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
