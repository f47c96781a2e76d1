#pragma once

#include "engine/nodes/SceneNode.h"
#include "view/resources/GentlyDisabler.h"

namespace vantrel {

class BaseView;

class GentlyDisabler : public Implements<Component, IGentlyDisabler> {
    VANTREL_OBJECT(GentlyDisabler)
    bool GentlyDisabled() const override { return _isDisabled; }
    void EnableGently() override { Apply(false); }
    void DisableGently() override { Apply(true); }

protected:
    virtual void Switch(bool on) = 0;

private:
    void Apply(bool disable) {
        if (std::exchange(_isDisabled, disable) != disable) Switch(!disable);
    }

    bool _isDisabled = false;
};

/// `DisableGently` deactivates the node of this component, and `EnableGently` activates it again.
class NodeGentlyDisabler : public GentlyDisabler {
    VANTREL_OBJECT(NodeGentlyDisabler)
protected:
    void Switch(bool on) override { Node()->SetActive(on); }
};

/// `DisableGently` disables only the camera of the node. The node stays active.
class CameraGentlyDisabler : public GentlyDisabler {
    VANTREL_OBJECT(CameraGentlyDisabler)
protected:
    void Switch(bool on) override;
};

/// `DisableGently` disables the context of `TargetView`, which contains the data of this view. The data is then no
/// longer refreshed, but the nodes of the view stay active.
class ContextGentlyDisabler : public GentlyDisabler {
    VANTREL_OBJECT(ContextGentlyDisabler)
    Link<BaseView> TargetView;

protected:
    void Switch(bool on) override;
};

/// Activates or deactivates a node. If the node has an `IGentlyDisabler`, also calls `EnableGently` or `DisableGently`.
class Activator {
public:
    static void Activate(const Link<SceneNode>& node);
    static void Deactivate(const Link<SceneNode>& node);
};

/// Put this on each item of a list if only one item, for example the last, should have an active `Target` and an
/// enabled `TargetBehaviour`. `SiblingIndex` is the index of this item. It is checked only when the items are created.
class SiblingActivator : public Component {
    VANTREL_OBJECT(SiblingActivator)
    Link<Component> TargetBehaviour;
    Link<SceneNode> Target;
    int32_t SiblingIndex = 0;
    /// If true, chooses the last item and ignores `SiblingIndex`.
    bool OnLast = false;

protected:
    void WhenCreated() override;
};

}
