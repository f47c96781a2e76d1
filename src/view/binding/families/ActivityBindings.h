#pragma once

#include "view/binding/families/BooleanBinding.h"

namespace vantrel {

/// Switches its own node on and off.
class ActivityBinding : public BooleanBinding {
    VANTREL_OBJECT(ActivityBinding)
protected:
    void ApplyNewValue(bool newValue) override;
    // Also while its node is off, even from the beginning.
    bool CanUpdateContext() const override { return IsEnabled(); }
};

/// Another one.
class ActivityExternalBinding : public BooleanBinding {
    VANTREL_OBJECT(ActivityExternalBinding)
    Link<SceneNode> Target;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Several, some of them the other way round: those with a true in `States`.
class ActivityExternalMultiBinding : public BooleanBinding {
    VANTREL_OBJECT(ActivityExternalMultiBinding)
    List<Link<SceneNode>> Targets;
    List<bool> States;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// The same by several questions.
class ActivityTreeBooleanBinding : public TreeBooleanBaseBinding {
    VANTREL_OBJECT(ActivityTreeBooleanBinding)
    List<Link<SceneNode>> Targets;
    List<bool> States;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Enables a component, or the collider of its own node.
class ComponentActivityBinding : public BooleanBinding {
    VANTREL_OBJECT(ComponentActivityBinding)
    Link<Component> Target;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;
};

/// Switches one of several nodes on and the others off. A node that stands there twice is on for both.
class ActivityManagerBinding : public PropertyBinding {
    VANTREL_OBJECT(ActivityManagerBinding)
    List<Link<SceneNode>> Targets;
    bool Inverse = false;

protected:
    void OnChange() override;
};

class ActivityManagerDictionaryBinding : public DictionaryBinding<int32_t, Link<SceneNode>> {
    VANTREL_OBJECT(ActivityManagerDictionaryBinding)
protected:
    void SetNewValue(const Link<SceneNode>& node) override;
};

/// Brings one of several nodes to the front place below its parent.
class FirstSiblingBinding : public PropertyBinding {
    VANTREL_OBJECT(FirstSiblingBinding)
    List<Link<SceneNode>> Targets;

protected:
    void OnChange() override;
};

/// On while all of its numbers are equal.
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

/// Disables a context while its view is off, and enables it again with the view, unless the signal changed meanwhile.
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
    bool _disabledIt = false;
};

}
