#pragma once

#include "base/List.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/sector/SectorSlot.h"
#include "view/layout/ClickHandler.h"

namespace vantrel {

/// Shows how a building is doing, by an animation or otherwise.
class IBuildingAnimationStateSetter : public Interface {
public:
    virtual void SetState(BuildingState state) = 0;
    /// The building looks the same as before but for this.
    virtual void SetStateDeferred(BuildingState state) = 0;
};

/// One of the looks that a building has: that of a range of levels, or when it is broken.
class BuildingLook : public Object {
    VANTREL_OBJECT(BuildingLook)
    Link<SceneNode> Node;
    /// From this one on, until another look begins.
    int32_t Level = 0;
    BuildingState State = BuildingState::Normal;
};

/// The object that shows a building in the sector. It has the building's looks and shows one of them.
class SectorBuildingControl : public Implements<Component, IBuildingAnimationStateSetter> {
    VANTREL_OBJECT(SectorBuildingControl)
public:
    List<Ref<BuildingLook>> Looks = List<Ref<BuildingLook>>::New();
    /// What hangs on the building: its level, its timer.
    Link<SceneNode> Details;

    Notice<> Clicked;
    Notice<BuildingState> OnBuildingStateChanged;

    void Set(int32_t level, BuildingState state);
    void SetState(BuildingState state) override { Set(_level, state); }
    void SetStateDeferred(BuildingState state) override { Set(_level, state); }
    /// False when there is no look for its level and state.
    bool IsBuildingActive() const { return _look && _look->IsActive(); }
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
