#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

class BaseView;

/// Switches off what is expensive about a view, while its nodes stay in place.
class IGentlyDisabler : public Interface {
public:
    virtual bool GentlyDisabled() const = 0;
    virtual void EnableGently() = 0;
    virtual void DisableGently() = 0;
};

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

/// The node as a whole.
class NodeGentlyDisabler : public GentlyDisabler {
    VANTREL_OBJECT(NodeGentlyDisabler)
protected:
    void Switch(bool on) override { Node()->SetActive(on); }
};

/// The camera of the node.
class CameraGentlyDisabler : public GentlyDisabler {
    VANTREL_OBJECT(CameraGentlyDisabler)
protected:
    void Switch(bool on) override;
};

/// The context of a view: it isn't refreshed any more.
class ContextGentlyDisabler : public GentlyDisabler {
    VANTREL_OBJECT(ContextGentlyDisabler)
    Link<BaseView> TargetView;

protected:
    void Switch(bool on) override;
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
