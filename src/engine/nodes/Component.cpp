/*
 * Connects a component to the code that manages it. Destruction and activity changes go to
 * `NodeTree`, routines and delayed calls to `ComponentRoutines`. `IsActive` combines the
 * component's own flag with the state of its node on each call.
 */
#include "engine/nodes/Component.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/nodes/ComponentRoutines.h"
#include "engine/nodes/NodeTree.h"

namespace vantrel {

VANTREL_TYPE(Component, Object,
    FIELD(_isEnabled, "Enabled"))

Component::~Component() { Counts().isGone = true; }

void Component::SetEnabled(bool enabled) {
    // `std::exchange` stores the new value and returns the old one, so setting the same value
    // again doesn't increase the version. `UpdateActivity` runs in both cases, after the flag is
    // stored.
    if (std::exchange(_isEnabled, enabled) != enabled) NodeTree::IncreaseVersion();
    NodeTree::UpdateActivity(*this);
}

bool Component::IsActiveNode() const noexcept {
    // Without a node, the component counts as inactive, even if it is enabled.
    const auto* node = _node.Get();
    return node && node->IsActive();
}

bool Component::IsActive() const noexcept { return _isEnabled && IsActiveNode(); }

void Component::Destroy() { NodeTree::DestroyLater(*this); }
void Component::DestroyNow() { NodeTree::Destroy(*this); }

Ref<RunningRoutine> Component::StartRoutine(const Routine& routine) { return ComponentRoutines::Start(*this, routine); }
void Component::StopRoutine(const Routine& routine) { ComponentRoutines::Stop(*this, routine); }
void Component::StopRoutines() { ComponentRoutines::StopAll(*this); }
void Component::CallLater(float seconds, Action<> call) {
    ComponentRoutines::CallLater(*this, seconds, std::move(call));
}

/// Calls the function of the component that handles this change.
void Component::CallHook(NodeNotice notice) {
    switch (notice) {
    case NodeNotice::RectangleChanged: return WhenRectangleChanged();
    case NodeNotice::ParentChanged: return WhenParentChanged();
    case NodeNotice::ChildrenChanged: return WhenChildrenChanged();
    case NodeNotice::Animated: return WhenAnimated();
    }
}

String Component::ToString() const {
    // `ComponentRoutines::Start` logs this text for inactive components, so it must also work
    // without a node.
    const auto* node = _node.Get();
    return Format("{0} of {1}", GetType().name, node ? node->Path() : String("no node"));
}

}
