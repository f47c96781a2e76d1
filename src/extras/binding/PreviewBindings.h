#pragma once

#include "engine/animation/Animator.h"
#include "engine/cameras/Camera.h"
#include "extras/binding/LoaderBindings.h"
#include "screens/scene/sectorview/SectorBuildingControl.h"
#include "view/binding/NumericBindings.h"
#include "view/fx/AnimationStates.h"

namespace vantrel {

/// Stops the animations inside a building while its state isn't `Normal`, for example while the building is broken.
class BuildingInnerAnimationDisabler : public Implements<Component, IAnimatorControl> {
    VANTREL_OBJECT(BuildingInnerAnimationDisabler)
    Link<SectorBuildingControl> InfoControl;
    List<Link<Animator>> BuildingAnimators = List<Link<Animator>>::New();

    bool EnabledAnimationControl() const override { return IsEnabled(); }
    void SetEnabledAnimationControl(bool enabled) override { SetEnabled(enabled); }

protected:
    void WhenCreated() override;
    void WhenDestroyed() override;

private:
    void OnState(BuildingState state) {
        if (!IsEnabled()) return;  // animations are off
        for (const auto& animator : BuildingAnimators)
            if (animator) animator->SetEnabled(state == BuildingState::Normal);
    }
    const Action<BuildingState> _onState{this, &BuildingInnerAnimationDisabler::OnState};
};

/// Moves the camera of a preview to the centre of the shown building, so that buildings of all sizes are visible.
class BuildingPreviewCameraConfigurator : public Component {
    VANTREL_OBJECT(BuildingPreviewCameraConfigurator)
    Link<SceneNode> CameraHolder;
    void ProcessLoadedBuilding(const Link<SceneNode>& building);

protected:
    void WhenEnabled() override { ProcessLoadedBuilding(Node()); }
};

/// Shows a preview of a building. The binding's path leads to the property with the building's level, and `State` to
/// the property with its state.
class BuildingInfoPreviewBinding : public PropertyBinding {
    VANTREL_OBJECT(BuildingInfoPreviewBinding)
    Link<BuildingPreviewCameraConfigurator> Configurator;
    BindingPath State;
    Link<ModuleLoader> Loader;
    /// The preview shows a building in one of these states as if its state were `Normal`.
    List<BuildingState> DisabledStates = List<BuildingState>::New();

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;

private:
    FoundProperty _state;
    const Action<> _onLoaded{this, &BuildingInfoPreviewBinding::OnChange};
};

/// Moves a camera to the best position for showing a building. The bound property contains the id of the building.
class UUIPreviewCameraStatesBinding : public NumericBinding {
    VANTREL_OBJECT(UUIPreviewCameraStatesBinding)
    class CameraState : public Object {
        VANTREL_OBJECT(CameraState)
        /// The lowest building level for this state. The camera uses the state with the highest level that the building
        /// has reached.
        int32_t Level = 0;
        int32_t FieldOfView = 60;
        float NearClipPlane = 0.3f;
        float FarClipPlane = 1000;
        Vector3 Position;
        /// The rotation of the camera in degrees.
        Vector3 Rotation;
    };
    class StatesSet : public Object {
        VANTREL_OBJECT(StatesSet)
        int32_t BuildingId = 0;
        List<Ref<CameraState>> States = List<Ref<CameraState>>::New();
    };
    BindingPath LevelPath;
    Link<Camera> PreviewCamera;
    List<Ref<StatesSet>> States = List<Ref<StatesSet>>::New();

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double buildingId) override;

private:
    FoundProperty _level;
};

/// Shows a building in a preview. Most buildings use their normal template. Those in `BuildingsWithDifferentPreviews`
/// have a second template for the preview, whose name ends with "#".
class UUIBuildingPreviewLoaderBinding : public ModuleLoaderBinding {
    VANTREL_OBJECT(UUIBuildingPreviewLoaderBinding)
    List<String> BuildingsWithDifferentPreviews = List<String>::New();

protected:
    void ApplyNewValue(const String& name) override;
    void WhenEnabled() override;
};

}
