#pragma once

#include "view/binding/families/BooleanBinding.h"

namespace vantrel {

/// Activates and deactivates its own node.
class ActivityBinding : public BooleanBinding {
    VANTREL_OBJECT(ActivityBinding)
protected:
    void ApplyNewValue(bool newValue) override;
    // This binding must also update while its node is inactive. Otherwise it could never activate the node.
    bool CanUpdateContext() const override { return IsEnabled(); }
};

/// Activates and deactivates another node.
class ActivityExternalBinding : public BooleanBinding {
    VANTREL_OBJECT(ActivityExternalBinding)
    Link<SceneNode> Target;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Activates several nodes if the condition is true and deactivates them if it is false. Nodes with a true in `States`
/// do the opposite.
class ActivityExternalMultiBinding : public BooleanBinding {
    VANTREL_OBJECT(ActivityExternalMultiBinding)
    List<Link<SceneNode>> Targets;
    List<bool> States;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Activates and deactivates several nodes depending on several conditions.
class ActivityTreeBooleanBinding : public TreeBooleanBaseBinding {
    VANTREL_OBJECT(ActivityTreeBooleanBinding)
    List<Link<SceneNode>> Targets;
    List<bool> States;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Activates one of several nodes and deactivates the others. The property at `Path` contains the index of the active
/// node. With `Inverse`, this node is the only inactive one.
class ActivityManagerBinding : public PropertyBinding {
    VANTREL_OBJECT(ActivityManagerBinding)
    List<Link<SceneNode>> Targets;
    bool Inverse = false;

protected:
    void OnChange() override;
};

// The game doesn't use the classes below.

/// Enables and disables `Target`. If `Target` is null, uses the collider of the node, so that the condition decides
/// whether the player can tap the node.
class ComponentActivityBinding : public BooleanBinding {
    VANTREL_OBJECT(ComponentActivityBinding)
    Link<Component> Target;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;
};

class ActivityManagerDictionaryBinding : public DictionaryBinding<int32_t, Link<SceneNode>> {
    VANTREL_OBJECT(ActivityManagerDictionaryBinding)
protected:
    void SetNewValue(const Link<SceneNode>& node) override;
};

/// Makes one of several nodes the first child of its parent, for example to show it first in a row. The property at
/// `Path` contains the index of this node in `Targets`.
class FirstSiblingBinding : public PropertyBinding {
    VANTREL_OBJECT(FirstSiblingBinding)
    List<Link<SceneNode>> Targets;

protected:
    void OnChange() override;
};

/// Activates `Target` if all properties have the same value. Otherwise deactivates it.
class ActivityExternalEqualBinding : public MultiPropertiesBinding {
    VANTREL_OBJECT(ActivityExternalEqualBinding)
    Link<SceneNode> Target;
    bool Invert = false;

protected:
    void OnChange() override;
};

class ActivityExternalCompareBinding : public NumericPropertyCompareBaseBinding {
    VANTREL_OBJECT(ActivityExternalCompareBinding)
    Link<SceneNode> Target;

protected:
    void OnCompareResultChange(bool result) override;
};

/// Disables the context at `Path` when the binding's node becomes inactive, and enables it again when the node becomes
/// active. If the property at `SignalPath` has changed in the meantime, the context stays disabled.
class ContextActivityBinding : public Binding {
    VANTREL_OBJECT(ContextActivityBinding)
    BindingPath SignalPath;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override { _target = nullptr; }
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Ref<Context> _target;
    bool _signalled = false;
    bool _hasDisabledContext = false;
};

}
