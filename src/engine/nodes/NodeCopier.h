#pragma once

#include <unordered_map>

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Copies nodes and templates. Only the engine uses this class. Use `SceneNode::Clone` instead.
class NodeCopier {
public:
    /// Returns a copy that isn't part of a scene yet, so no functions such as `WhenCreated` were called. Copies the
    /// fields that `VANTREL_TYPE` lists as `FIELD`. Those listed as `HIDDEN` contain data that exists only at run time,
    /// so they keep their default values.
    static Ref<SceneNode> Copy(const SceneNode& node);

private:
    static Ref<SceneNode> CopyNodes(const SceneNode& node, std::unordered_map<const Object*, Object*>& copies);
};

}
