#pragma once

#include "engine/animation/Animator.h"
#include "screens/scene/sectorview/SectorBuildingControl.h"
#include "view/binding/families/AnimationBindings.h"
#include "view/resources/ModuleLoader.h"

namespace vantrel {

/// Lets animations within a building play only while all is as usual there.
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

/// Moves a camera in front of the building that is shown: to the middle of its collider.
class BuildingPreviewCameraConfigurator : public Component {
    VANTREL_OBJECT(BuildingPreviewCameraConfigurator)
    Link<SceneNode> CameraHolder;
    void ProcessLoadedBuilding(const Link<SceneNode>& building);

protected:
    void WhenEnabled() override { ProcessLoadedBuilding(Node()); }
};

/// Lets a building that a loader shows look as that of a context: its level is at the path.
class BuildingInfoPreviewBinding : public PropertyBinding {
    VANTREL_OBJECT(BuildingInfoPreviewBinding)
    Link<BuildingPreviewCameraConfigurator> Configurator;
    BindingPath State;
    Link<ModuleLoader> Loader;
    /// They look as usual here.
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
