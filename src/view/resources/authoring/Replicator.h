#pragma once

#include "base/Dictionary.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// What a placed copy of a template has of its own at one of its nodes.
class Override : public Object {
    VANTREL_OBJECT(Override)
    /// From the copy's top down, by the numbers of the children; empty for the top itself.
    List<int32_t> Path;
    /// Its class; absent for the node itself, which has "Active" and "Layer".
    String Component;
    /// By field, as templates write them. Assets are told by their paths.
    Dictionary<String, String> Values;

    /// Throws where the copy hasn't got such a place, or a value doesn't fit.
    void Apply(Link<SceneNode> node) const;
};

class Replication : public Object {
    VANTREL_OBJECT(Replication)
    Link<SceneNode> Source;
    Link<SceneNode> Target;
    List<Ref<Override>> Overrides;

    /// Puts a fresh copy of the source in the place of the target, with its differences. Whatever referred to the
    /// target or a part of it refers to that of the copy then.
    void Apply() const;
};

/// Brings placed copies up to date with their templates when it starts, and goes. Where a template can say `from:`,
/// that does the same as it is read.
class Replicator : public Component {
    VANTREL_OBJECT(Replicator)
    List<Ref<Replication>> Replications;

    void Apply();

protected:
    void WhenStarted() override { Apply(); }
};

/// For tools: what leads from a template to a placed copy of it. Assets aren't compared.
List<Ref<Override>> FindOverrides(const Link<SceneNode>& source, const Link<SceneNode>& target);
/// For tools: equal for trees with the same classes of components at the same places. Not to be stored.
int32_t SignatureOf(const SceneNode& node);

}
