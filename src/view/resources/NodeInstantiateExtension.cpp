#include "view/resources/NodeInstantiateExtension.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(SetLayerIgnoreModifier, Component, FIELD(Recursively))

/// Creates a copy of a template below `parent`. `preInit` is called before its components start.
Link<SceneNode> NodeInstantiateExtension::AddChildWithInit(const Link<SceneNode>& parent, const SceneNode& prefab,
                                                           const Action<const Link<SceneNode>&>& preInit,
                                                           bool resetChild, bool setParentLayer) {
    return prefab.CloneStarted(parent, [&](const Link<SceneNode>& node) {
        if (parent && setParentLayer) SetLayer(*node, parent->Layer());
        if (resetChild) ResetNode(*node);
        preInit.SafeInvoke(node);
    });
}

void NodeInstantiateExtension::AddChildInstance(const Link<SceneNode>& parent, const Link<SceneNode>& instance,
                                                bool resetChild, bool setParentLayer) {
    if (parent) {
        instance->SetParent(parent);
        if (setParentLayer) SetLayer(*instance, parent->Layer());
    }
    if (resetChild) ResetNode(*instance);
}

void NodeInstantiateExtension::ResetNode(const SceneNode& node) {
    node.Transform()->SetLocalPosition({});
    node.Transform()->SetLocalRotation({});
    node.Transform()->SetLocalScale({1, 1, 1});
}

void NodeInstantiateExtension::SetLayer(SceneNode& node, int32_t layer) {
    // A node with a `SetLayerIgnoreModifier` keeps its layer. If `Recursively` is true, all nodes below it also keep
    // their layers.
    const auto modifier = node.Get<SetLayerIgnoreModifier>();
    if (!modifier) node.SetLayer(layer);
    if (modifier && modifier->Recursively) return;
    for (const auto& child : node.Children()) SetLayer(*child, layer);
}

}
