#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Adds copies of templates to views.
class NodeInstantiateExtension {
public:
    /// Adds a copy of `prefab`. `preInit` is called before the copy starts. With `resetChild`, the copy has exactly the
    /// position of its parent. With `setParentLayer`, it is moved to the parent's layer.
    static Link<SceneNode> AddChildWithInit(const Link<SceneNode>& parent, const SceneNode& prefab,
                                            const Action<const Link<SceneNode>&>& preInit = nullptr,
                                            bool resetChild = true, bool setParentLayer = true);
    /// Moves an existing node below `parent`. `resetChild` and `setParentLayer` work as in `AddChildWithInit`.
    static void AddChildInstance(const Link<SceneNode>& parent, const Link<SceneNode>& instance, bool resetChild,
                                 bool setParentLayer);
    static void ResetNode(const SceneNode& node);
    /// Sets the layer of the node and of all nodes below it, except those with a `SetLayerIgnoreModifier`.
    static void SetLayer(SceneNode& node, int32_t layer);
};

/// A node with this component keeps its layer when `SetLayer` changes the layer of a node above. With `Recursively`,
/// all nodes below it keep their layers too.
class SetLayerIgnoreModifier : public Component {
    VANTREL_OBJECT(SetLayerIgnoreModifier)
    bool Recursively = true;
};

}
