#include "extras/widgets/StateController.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(StateController, Component, FIELD(CurrentPresetIndex))
VANTREL_TYPE(UUIDisableControl, Component,
    FIELD(TargetForDisable), FIELD(Recursively), METHOD(SetActiveState), METHOD(SetInactiveState))
VANTREL_TYPE(UUIMultiDisableControl, Component, FIELD(TargetsForDisable), FIELD(Recursively), METHOD(SetState))

void StateController::SetStateBelow(const SceneNode& node, ChangeableState state, bool tween) {
    for (const auto& child : node.Children()) {
        if (const auto controller = child->Get<StateController>()) controller->SetStateAndForceTweenState(state, tween);
        SetStateBelow(*child, state, tween);
    }
}

void UUIDisableControl::Switch(bool active) {
    _isActive = active;
    if (TargetForDisable) TargetForDisable->SetEnabled(active);
    if (!Recursively) return;
    // A component below this node can itself switch the components below it. So skip components that already have the
    // new state.
    for (const auto& other : Node()->GetAllBelow<IActivityStateSwitch>(/*alsoInactive=*/true))
        if (other && other->IsActiveState() != active) other->SwitchState(active);
}

/// Enables or disables the components in `TargetsForDisable`. With `Recursively`, also does this for each
/// `UUIMultiDisableControl` below this node, and changes the look of all widgets there. For example, disabled buttons
/// become grey.
void UUIMultiDisableControl::SetState(bool active) {
    if (TargetsForDisable)
        for (const auto& target : TargetsForDisable)
            if (target) target->SetEnabled(active);
    if (!Recursively) return;
    for (const auto& other : Node()->GetAllBelow<UUIMultiDisableControl>(/*alsoInactive=*/true))
        if (other != this) other->SetState(active);
    const auto state = active ? ChangeableState::Normal : ChangeableState::Disabled;
    for (const auto& controller : Node()->GetAllBelow<StateController>(/*alsoInactive=*/true))
        controller->SetState(state);
}

}
