#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

class IItemPostInitProvider;

/// Puts copies of templates into views.
class NodeInstantiateExtension {
public:
    /// On the layer of its parent, and with `resetChild` at the very place of it. `preInit` runs before the copy is
    /// started.
    static Link<SceneNode> AddChildWithInit(const Link<SceneNode>& parent, const SceneNode& prefab,
                                            const Action<const Link<SceneNode>&>& preInit = nullptr,
                                            bool resetChild = true, bool setParentLayer = true);
    /// The same with a node that is there already.
    static void AddChildInstance(const Link<SceneNode>& parent, const Link<SceneNode>& instance, bool resetChild,
                                 bool setParentLayer);
    static void ResetNode(const SceneNode& node);
    /// For the node and all below, except where a `SetLayerIgnoreModifier` stands.
    static void SetLayer(SceneNode& node, int32_t layer);
};

/// Its node keeps the layer it has, and all below does too unless it is told otherwise.
class SetLayerIgnoreModifier : public Component {
    VANTREL_OBJECT(SetLayerIgnoreModifier)
    bool Recursively = true;
};

/// Prepares each view that the list on its node makes.
class ItemPostInitHandler : public Component {
    VANTREL_OBJECT(ItemPostInitHandler)
protected:
    virtual void InitItem(const Link<SceneNode>& item) = 0;
    virtual Link<IItemPostInitProvider> GetProvider() const;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Link<IItemPostInitProvider> _provider;
};

}
