#pragma once

#include "extras/binding/BooleanBindings.h"
#include "view/binding/ChoiceBindings.h"

namespace vantrel {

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
