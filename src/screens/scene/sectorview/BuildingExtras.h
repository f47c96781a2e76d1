#pragma once

// The game doesn't use these classes.

#include "engine/animation/Animator.h"
#include "screens/scene/sectorview/SectorBuildingControl.h"
#include "view/binding/families/AnimationBindings.h"
#include "view/resources/ModuleLoader.h"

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

}
