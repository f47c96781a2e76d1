#pragma once

#include <unordered_map>

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Copies nodes and templates. Only the engine uses this class. Use `SceneNode::Clone` instead.
class NodeCopier {
public:
    /// Returns a copy that isn't part of a scene yet. None of its hooks has run. Fields are copied if the type table
    /// contains them as `FIELD`. Hidden fields aren't copied, because they contain data that exists only at run time.
    static Ref<SceneNode> Copy(const SceneNode& node);

private:
    static Ref<SceneNode> CopyNodes(const SceneNode& node, std::unordered_map<const Object*, Object*>& copies);
};

}
