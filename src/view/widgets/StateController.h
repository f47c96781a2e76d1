#pragma once

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// A component that can look enabled or disabled.
class IActivityStateSwitch : public Interface {
public:
    virtual bool IsActiveState() const = 0;
    virtual void SetActiveState() = 0;
    virtual void SetInactiveState() = 0;
    void SwitchState(bool active) { active ? SetActiveState() : SetInactiveState(); }
};

VANTREL_ENUM(ChangableState, int32_t, Normal = 0, Active = 1, Disabled = 2)

/// Shows the state of a widget by changing its look. There can be several basic looks, called presets.
class StateController : public Implements<Component, IActivityStateSwitch> {
    VANTREL_OBJECT(StateController)
    int32_t CurrentPresetIndex = 0;

    ChangableState State() const noexcept { return _state; }
    bool IsActiveState() const override { return _state != ChangableState::Disabled; }
    void SetActiveState() override { SetState(_lastActiveState); }
    void SetInactiveState() override { SetState(ChangableState::Disabled); }

    virtual void SetPreset(int32_t index) = 0;
    virtual void SetState(ChangableState state) = 0;
    /// Like `SetPreset`, but `tween` decides whether the change is animated.
    virtual void SetPresetAndForceTweenState(int32_t index, bool tween) = 0;
    /// Like `SetState`, but `tween` decides whether the change is animated.
    virtual void SetStateAndForceTweenState(ChangableState state, bool tween) = 0;

    /// Sets the state of all controllers below the node.
    static void SetStateBelow(const SceneNode& node, ChangableState state, bool tween);

protected:
    /// Stores the state without changing the look.
    void StoreState(ChangableState state) noexcept {
        _state = state;
        if (state != ChangableState::Disabled) _lastActiveState = state;
    }

private:
    ChangableState _state = ChangableState::Normal;
    ChangableState _lastActiveState = ChangableState::Normal;
};

/// Enables and disables a component. With `Recursively`, also changes the look of everything below its node.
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

/// Enables and disables several components.
class UUIMultiDisableControl : public Component {
    VANTREL_OBJECT(UUIMultiDisableControl)
    List<Link<Component>> TargetsForDisable;
    bool Recursively = false;

    void SetState(bool active);
};

}
