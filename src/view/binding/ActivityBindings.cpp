#include "view/binding/ActivityBindings.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

static constinit Logger Log("ActivityBinding");

VANTREL_TYPE(ActivityBinding, BooleanBinding)
VANTREL_TYPE(ActivityExternalBinding, BooleanBinding, FIELD(Target))
VANTREL_TYPE(ActivityExternalMultiBinding, BooleanBinding, FIELD(Targets), FIELD(States))
VANTREL_TYPE(ActivityTreeBooleanBinding, TreeBooleanBaseBinding, FIELD(Targets), FIELD(States))
VANTREL_TYPE(ActivityManagerBinding, PropertyBinding, FIELD(Targets), FIELD(Inverse))

void SwitchNode(const Component& binding, const Link<SceneNode>& node, bool active) {
    if (node)
        node->SetActive(active);
    else
        Log.WarnFormat("ActivityTarget not found: {0}", binding);
}

/// Activates or deactivates several nodes. If `inverted` contains true for a node, this node does the opposite.
static void SwitchAll(const Component& binding, const List<Link<SceneNode>>& nodes, const List<bool>& inverted,
                      bool on) {
    if (!nodes) return;
    for (int32_t i = 0; i < nodes.Count(); ++i)
        SwitchNode(binding, nodes[i], on != (inverted && i < inverted.Count() && inverted[i]));
}

void ActivityBinding::ApplyNewValue(bool newValue) { SwitchNode(*this, Node(), newValue); }

void ActivityExternalBinding::ApplyNewValue(bool newValue) { SwitchNode(*this, Target, newValue); }
void ActivityExternalMultiBinding::ApplyNewValue(bool newValue) { SwitchAll(*this, Targets, States, newValue); }
void ActivityTreeBooleanBinding::ApplyNewValue(bool newValue) { SwitchAll(*this, Targets, States, newValue); }

/// Activates the target whose index is the value of the property at `Path`, and deactivates the other targets. If the
/// property doesn't exist or has the wrong type, the index is 0. If no target has this index, deactivates all.
/// `Inverse` swaps active and inactive.
void ActivityManagerBinding::OnChange() {
    if (!Targets || Targets.Count() == 0) return;
    const int32_t index = PropertiesHelper::TryGetIndex(Found()).value_or(0);
    const auto chosenNode = index >= 0 && index < Targets.Count() ? Targets[index] : nullptr;
    for (const auto& node : Targets)
        if (node) node->SetActive((node == chosenNode) != Inverse);
    PropertyBinding::OnChange();
}

}
