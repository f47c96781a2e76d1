#pragma once

#include "engine/nodes/SceneNode.h"
#include "view/shell/DelayedActions.h"

namespace vantrel {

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
    bool ExecuteOnDisable = true;

protected:
    void Action() override {
        if (Target) Target->Destroy();
    }
    void WhenCreated() override {
        if (!Target) Target = Node();
        DelayedAction::WhenCreated();
    }
    void WhenDisabled() override {
        if (ExecuteOnDisable) Action();
    }
};

/// Put this on the node of a list. Enables a component in each item of the list, and waits `Delay` seconds or frames
/// before each item. For example, this can start the animations of the items one after the other.
class DelayedContextListItemComponentActivator : public Component {
    VANTREL_OBJECT(DelayedContextListItemComponentActivator)
    VANTREL_NESTED_ENUM(WaitType, int32_t, ForFrames = 0, ForSeconds = 1)
    int32_t Delay = 0;
    WaitType Type = WaitType::ForFrames;
    /// Any component of the type to enable. For example, if this is an `Animator`, the animators of the items are
    /// enabled.
    Link<Component> Like;

protected:
    void WhenEnabled() override;

private:
    Routine EnableAll();
};

}
