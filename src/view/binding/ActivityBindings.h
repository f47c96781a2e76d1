#pragma once

#include "view/binding/BooleanBinding.h"
#include "view/binding/ChoiceBindings.h"

namespace vantrel {

/// Activates or deactivates a node. If it is null, logs a warning that names the binding.
void SwitchNode(const Component& binding, const Link<SceneNode>& node, bool active);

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

}
