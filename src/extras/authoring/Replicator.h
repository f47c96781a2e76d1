#pragma once

#include "base/Dictionary.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Changes in a copy of a template. Each `Override` contains the changes of one component, or of a node itself.
class Override : public Object {
    VANTREL_OBJECT(Override)
    /// The way from the top node of the copy to the changed node. Each number is the index of a child. Empty for the
    /// top node.
    List<int32_t> Path;
    /// The class of the changed component. If null, the fields "Active" and "Layer" of the node itself are changed.
    String Component;
    /// Values by field name, written as in templates. Assets are written as paths.
    Dictionary<String, String> Values;

    /// Makes the changes in the copy. Throws if the copy doesn't contain the changed node or component, or if a value
    /// is invalid.
    void Apply(Link<SceneNode> node) const;
};

class Replication : public Object {
    VANTREL_OBJECT(Replication)
    Link<SceneNode> Source;
    Link<SceneNode> Target;
    List<Ref<Override>> Overrides;

    /// Replaces `Target`, an old copy of the template `Source`, by a new copy, and makes the changes of `Overrides` in
    /// it. If other components refer to `Target` or its parts, they then refer to the new copy.
    void Apply() const;
};

/// A view can contain outdated copies of templates. This component replaces them by new copies when it starts, and then
/// destroys itself. In a template file, use `from:` instead, which always inserts a current copy.
class Replicator : public Component {
    VANTREL_OBJECT(Replicator)
    List<Ref<Replication>> Replications;

    void Apply();

protected:
    void WhenStarted() override { Apply(); }
};

/// Returns the differences between a template and its copy. Assets aren't compared. Only for tools.
List<Ref<Override>> FindOverrides(const Link<SceneNode>& source, const Link<SceneNode>& target);
/// Returns a hash code of the structure of a node. It shows whether a node can be a copy of a template, because both
/// then have the same types of components in the same places. Don't store the hash code, because another version of the
/// program can return a different one. Only for tools.
int32_t SignatureOf(const SceneNode& node);

}
