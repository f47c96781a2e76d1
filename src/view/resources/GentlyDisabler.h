#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

class BaseView;
class Camera;

/// Switches off what is expensive about a view, while its nodes stay in place.
class IGentlyDisabler : public Interface {
public:
    virtual bool GentlyDisabled() const = 0;
    virtual void EnableGently() = 0;
    virtual void DisableGently() = 0;
};

/// The node as a whole.
class NodeGentlyDisabler : public Implements<Component, IGentlyDisabler> {
    VANTREL_OBJECT(NodeGentlyDisabler)
    bool GentlyDisabled() const override { return _isDisabled; }
    void EnableGently() override { Apply(false); }
    void DisableGently() override { Apply(true); }

private:
    void Apply(bool disable);

    bool _isDisabled = false;
};

/// The camera of the node.
class CameraGentlyDisabler : public Implements<Component, IGentlyDisabler> {
    VANTREL_OBJECT(CameraGentlyDisabler)
    bool GentlyDisabled() const override { return _isDisabled; }
    void EnableGently() override { Apply(false); }
    void DisableGently() override { Apply(true); }

private:
    void Apply(bool disable);

    bool _isDisabled = false;
};

/// The context of a view: it isn't refreshed any more.
class ContextGentlyDisabler : public Implements<Component, IGentlyDisabler> {
    VANTREL_OBJECT(ContextGentlyDisabler)
    Link<BaseView> TargetView;

    bool GentlyDisabled() const override { return _isDisabled; }
    void EnableGently() override { Apply(false); }
    void DisableGently() override { Apply(true); }

private:
    void Apply(bool disable);

    bool _isDisabled = false;
};

/// On the node of a layer: hiding the layer switches off what is below gently, in place of the node.
class LayerGentlyDisabler : public Component {
    VANTREL_OBJECT(LayerGentlyDisabler)
    bool Active = true;

    void ApplyLayerState(bool state);
};

/// Switches a node and what it has to switch gently.
class Activator {
public:
    static void Activate(const Link<SceneNode>& node);
    static void Deactivate(const Link<SceneNode>& node);
};

/// Switches something on if its node stands at a certain place among its siblings, and otherwise off.
class SiblingActivator : public Component {
    VANTREL_OBJECT(SiblingActivator)
    Link<Component> TargetBehaviour;
    Link<SceneNode> Target;
    int32_t SiblingIndex = 0;
    /// At the last one, whatever its number is.
    bool OnLast = false;

protected:
    void WhenCreated() override;
};

}
