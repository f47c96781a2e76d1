#pragma once

#include <unordered_map>

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Copies nodes and templates. The engine's own: everybody else calls `SceneNode::Clone`.
class NodeCopier {
public:
    /// The copy isn't in any scene yet, and no hook of it has run. Fields of components are copied as their tables
    /// tell, hidden ones aren't: they are what a component knows while it runs.
    static Ref<SceneNode> Copy(const SceneNode& node);

private:
    static Ref<SceneNode> CopyNodes(const SceneNode& node, std::unordered_map<const Object*, Object*>& copies);
};

}
