#pragma once

#include "base/List.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/sector/SectorSlot.h"
#include "view/layout/ClickHandler.h"

namespace vantrel {

/// Implemented by components that show the state of a building, for example by an animation.
class IBuildingAnimationStateSetter : public Interface {
public:
    virtual void SetState(BuildingState state) = 0;
};

/// One of the pictures that a building can have. It depends on the building's level and state. For example, a high
/// level has another look than a low one, and a broken building has a look of its own.
class BuildingLook : public Object {
    VANTREL_OBJECT(BuildingLook)
    Link<SceneNode> Node;
    /// The first level with this look. The look applies until the level of the next look.
    int32_t Level = 0;
    BuildingState State = BuildingState::Normal;
};

/// The object that shows a building in the base. It contains all looks of the building and shows one of them.
class SectorBuildingControl : public Implements<Component, IBuildingAnimationStateSetter> {
    VANTREL_OBJECT(SectorBuildingControl)
public:
    List<Ref<BuildingLook>> Looks = List<Ref<BuildingLook>>::New();
    /// The node with additional information about the building, such as its level and timer.
    Link<SceneNode> Details;

    Notice<> Clicked;
    Notice<BuildingState> OnBuildingStateChanged;

    void Set(int32_t level, BuildingState state);
    void SetState(BuildingState state) override { Set(_level, state); }
    /// Returns true if the building has a look for its level and state. The result is also true while another screen
    /// hides the base.
    bool IsBuildingActive() const { return _look && _look->IsActiveSelf(); }
    void EnableAnimation(bool value);

protected:
    void WhenCreated() override;

private:
    Link<SceneNode> GetNode(int32_t level, BuildingState state) const;
    void Show(const Link<SceneNode>& look);

    Link<SceneNode> _look;
    Link<IClickHandler> _click;
    Link<IBuildingAnimationStateSetter> _animation;
    int32_t _level = -1;
    BuildingState _state = BuildingState::None;
    void OnClick() { Clicked.Raise(); }
    const Action<> _onClick{this, &SectorBuildingControl::OnClick};
};

}
