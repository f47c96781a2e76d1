#pragma once

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Has one look for when it can be used and another for when it can't.
class IActivityStateSwitch : public Interface {
public:
    virtual bool IsActiveState() const = 0;
    virtual void SetActiveState() = 0;
    virtual void SetInactiveState() = 0;
    void SwitchState(bool active) { active ? SetActiveState() : SetInactiveState(); }
};

VANTREL_ENUM(ChangableState, int32_t, Normal = 0, Active = 1, Disabled = 2)

/// Shows each state of something in its own way, on top of one of several basic looks.
class StateController : public Implements<Component, IActivityStateSwitch> {
    VANTREL_OBJECT(StateController)
    int32_t CurrentPresetIndex = 0;

    ChangableState State() const noexcept { return _state; }
    bool IsActiveState() const override { return _state != ChangableState::Disabled; }
    void SetActiveState() override { SetState(_lastActiveState); }
    void SetInactiveState() override { SetState(ChangableState::Disabled); }

    virtual void SetPreset(int32_t index) = 0;
    virtual void SetState(ChangableState state) = 0;
    // The same with a smooth change, or without.
    virtual void SetPresetAndForceTweenState(int32_t index, bool tween) = 0;
    virtual void SetStateAndForceTweenState(ChangableState state, bool tween) = 0;

    /// For the controllers of all nodes below this one.
    static void SetStateBelow(const SceneNode& node, ChangableState state, bool tween);

protected:
    /// Shows nothing yet.
    void StoreState(ChangableState state) noexcept {
        _state = state;
        if (state != ChangableState::Disabled) _lastActiveState = state;
    }

private:
    ChangableState _state = ChangableState::Normal;
    ChangableState _lastActiveState = ChangableState::Normal;
};

/// Enables a component, and all that has two looks below it.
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

/// The same for several components.
class UUIMultiDisableControl : public Component {
    VANTREL_OBJECT(UUIMultiDisableControl)
    List<Link<Component>> TargetsForDisable;
    bool Recursively = false;

    void SetState(bool active);
};

}
