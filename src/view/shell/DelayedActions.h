#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// The base class of components that perform an action, such as showing a node. `DoOn` selects when: for example as
/// soon as the component is enabled, or after `Seconds`.
class DelayedAction : public Component {
    VANTREL_OBJECT(DelayedAction)
    VANTREL_NESTED_ENUM(Moment, int32_t, AtAwake = 0, AtStart = 1, AtEnable = 2, AtEndOfFrame = 3, AtFixedStep = 4,
        WaitForFrames = 5, WaitForTime = 6)
    Moment DoOn = Moment::AtAwake;
    float Seconds = 1;
    int32_t Frames = 1;
    /// If true, the delay starts again each time the component is enabled.
    bool ResetOnEnable = false;

protected:
    virtual void Action() = 0;
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenStarted() override;
    void EachPhysicsStep() override;

private:
    Routine Wait();
};

/// Activates the nodes in `Targets` and enables the components in `Components`. With `Disable`, deactivates and
/// disables them instead. For example, this shows the node `Hint` after 5 seconds:
///
///     DelayedActivator: {Targets: [Hint], DoOn: WaitForTime, Seconds: 5}
class DelayedActivator : public DelayedAction {
    VANTREL_OBJECT(DelayedActivator)
    List<Link<SceneNode>> Targets;
    List<Link<Component>> Components;
    bool Disable = false;

protected:
    void Action() override;
};
class DelayedMultiActivator : public DelayedActivator {
    VANTREL_OBJECT(DelayedMultiActivator)
};

}
