#pragma once

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"
#include "view/widgets/IActivityStateSwitch.h"

namespace vantrel {

VANTREL_ENUM(ChangeableState, int32_t, Normal = 0, Active = 1, Disabled = 2)

/// Shows the state of a widget by changing its look. For example, a disabled button becomes grey. The normal look can
/// have several variants, called presets, for example a red and a green button.
class StateController : public Implements<Component, IActivityStateSwitch> {
    VANTREL_OBJECT(StateController)
    int32_t CurrentPresetIndex = 0;

    ChangeableState State() const noexcept { return _state; }
    bool IsActiveState() const override { return _state != ChangeableState::Disabled; }
    void SetActiveState() override { SetState(_lastActiveState); }
    void SetInactiveState() override { SetState(ChangeableState::Disabled); }

    virtual void SetPreset(int32_t index) = 0;
    virtual void SetState(ChangeableState state) = 0;
    /// Like `SetPreset`, but `tween` decides whether the change is animated.
    virtual void SetPresetAndForceTweenState(int32_t index, bool tween) = 0;
    /// Like `SetState`, but `tween` decides whether the change is animated.
    virtual void SetStateAndForceTweenState(ChangeableState state, bool tween) = 0;

    /// Sets the state of all controllers below the node.
    static void SetStateBelow(const SceneNode& node, ChangeableState state, bool tween);

protected:
    /// Stores the state without changing the look. Also remembers the last state before `Disabled`, because
    /// `SetActiveState` restores it.
    void StoreState(ChangeableState state) noexcept {
        _state = state;
        if (state != ChangeableState::Disabled) _lastActiveState = state;
    }

private:
    ChangeableState _state = ChangeableState::Normal;
    ChangeableState _lastActiveState = ChangeableState::Normal;
};

/// Enables and disables the component `TargetForDisable`. With `Recursively`, also switches every
/// `IActivityStateSwitch` below its node, for example the colours of a button's icon.
class UUIDisableControl : public Implements<Component, IActivityStateSwitch> {
    VANTREL_OBJECT(UUIDisableControl)
    Link<Component> TargetForDisable;
    bool Recursively = false;

    bool IsActiveState() const override { return _isActive; }
    void SetActiveState() override { Switch(true); }
    void SetInactiveState() override { Switch(false); }

private:
    void Switch(bool active);

    bool _isActive = true;
};

/// Enables and disables several components together. `UUIDisableControl` does this for a single component. With
/// `Recursively`, the widgets below the node change their look too. For example, disabled buttons become grey.
class UUIMultiDisableControl : public Component {
    VANTREL_OBJECT(UUIMultiDisableControl)
    List<Link<Component>> TargetsForDisable;
    bool Recursively = false;

    void SetState(bool active);
};

}
