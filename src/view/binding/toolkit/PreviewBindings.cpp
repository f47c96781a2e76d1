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
void UUIPreviewCameraStatesBinding::ApplyNewValue(double buildingId) {
    const auto set = States.FirstOrDefault([=](const Ref<StatesSet>& each) { return each->BuildingId == buildingId; });
    if (!PreviewCamera || !set || set->States.Count() == 0) return;
    const int32_t level = PropertiesHelper::GetInt(_level);
    Ref<CameraState> best;
    for (const auto& state : set->States)
        if (state->Level <= level && (!best || state->Level > best->Level)) best = state;
    if (!best) best = set->States[0];
    PreviewCamera->FieldOfView = static_cast<float>(best->FieldOfView);
    PreviewCamera->NearClip = best->NearClipPlane;
    PreviewCamera->FarClip = best->FarClipPlane;
    PreviewCamera->Node()->Transform()->SetLocalPosition(best->Position);
    PreviewCamera->Node()->Transform()->SetLocalAngles(best->Rotation);
}

void UUIBuildingPreviewLoaderBinding::WhenEnabled() {
    ModuleLoaderBinding::WhenEnabled();
    if (ModuleLoader && !ModuleLoader->Instance) OnChange();
}
void UUIBuildingPreviewLoaderBinding::ApplyNewValue(const String& name) {
    const auto building = PropertiesHelper::GetText(Found());
    if (building == "0") return;
    ModuleLoaderBinding::ApplyNewValue(BuildingsWithDifferentPreviews.Contains(building) ? name + "#" : name);
}

}
