/*
 * Performs an action at the moment chosen by `DoOn`, either directly in a life-cycle method or at
 * the end of the routine `Wait`. `DelayedActivator` supplies an action that switches components
 * and nodes on or off.
 */
#include "view/shell/DelayedActions.h"

#include "base/Register.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

VANTREL_TYPE(DelayedAction, Component, FIELD(DoOn), FIELD(Seconds), FIELD(Frames), FIELD(ResetOnEnable))
VANTREL_TYPE(DelayedActivator, DelayedAction, FIELD(Targets), FIELD(Components), FIELD(Disable))
VANTREL_TYPE(DelayedMultiActivator, DelayedActivator)

void DelayedAction::WhenCreated() {
    if (DoOn == Moment::AtAwake) Action();
}
void DelayedAction::WhenEnabled() {
    if (DoOn == Moment::AtEnable)
        Action();
    else if (ResetOnEnable)
        StartRoutine(Wait());
}
void DelayedAction::WhenStarted() {
    // With `ResetOnEnable`, `WhenEnabled` has already started the wait. A second one here would
    // perform the action twice.
    if (!ResetOnEnable) StartRoutine(Wait());
}
void DelayedAction::EachPhysicsStep() {
    // Nothing records that the action has run, so it repeats in each physics step.
    if (DoOn == Moment::AtFixedStep) Action();
}

/// Waits for the chosen moment and then performs the action.
Routine DelayedAction::Wait() {
    switch (DoOn) {
    case Moment::AtStart: break;
    case Moment::AtEndOfFrame: co_yield New<WaitForFrameEnd>(); break;
    case Moment::WaitForFrames:
        // `Frames` = 3 yields three times. With 0 or less, the action follows without a pause.
        for (int32_t i = 0; i < Frames; ++i) co_yield nullptr;
        break;
    case Moment::WaitForTime: co_yield New<WaitForSeconds>(Seconds); break;
    // At the other moments, `WhenCreated`, `WhenEnabled` or `EachPhysicsStep` performs the action.
    default: co_return;
    }
    Action();
}

/// Enables the targets or, with `Disable`, disables them.
void DelayedActivator::Action() {
    if (Components)
        for (const auto& component : Components)
            if (component) component->SetEnabled(!Disable);
    if (Targets)
        for (const auto& target : Targets)
            if (target) target->SetActive(!Disable);
}

}
