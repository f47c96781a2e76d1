#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

class Renderer;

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

// The game doesn't use the classes below.

class DelayedComponentActivator : public DelayedActivator {
    VANTREL_OBJECT(DelayedComponentActivator)
};
class DelayedRendererActivator : public DelayedActivator {
    VANTREL_OBJECT(DelayedRendererActivator)
};

/// Destroys a node, for example 5 seconds after it has appeared.
class DelayedDestroy : public DelayedAction {
    VANTREL_OBJECT(DelayedDestroy)
    /// The node to destroy. If null, the component destroys its own node.
    Link<SceneNode> Target;
    /// If true, the node is also destroyed when this component becomes inactive. A delay ends without any effect when
    /// its node is deactivated, so the node might otherwise never be destroyed.
    bool ExectueOnDisable = true;

protected:
    void Action() override {
        if (Target) Target->Destroy();
    }
    void WhenCreated() override {
        if (!Target) Target = Node();
        DelayedAction::WhenCreated();
    }
    void WhenDisabled() override {
        if (ExectueOnDisable) Action();
    }
};

/// Put this on the node of a list. Enables a component in each item of the list, and waits `Delay` seconds or frames
/// before each item. For example, this can start the animations of the items one after the other.
class DelayedContextListItemComponentActivator : public Component {
    VANTREL_OBJECT(DelayedContextListItemComponentActivator)
    VANTREL_NESTED_ENUM(WaitType, int32_t, ForFrames = 0, ForSeconds = 1)
    int32_t Delay = 0;
    WaitType Type = WaitType::ForFrames;
    /// Selects the type of the component: in each item, the component with the same type as `Like` is enabled.
    Link<Component> Like;

protected:
    void WhenEnabled() override;

private:
    Routine EnableAll();
};

}
