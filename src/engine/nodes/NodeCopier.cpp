#include "engine/nodes/NodeCopier.h"

#include <typeinfo>
#include <unordered_map>

#include "base/Clone.h"
#include "core/LogManager.h"
#include "engine/EngineAsset.h"

namespace vantrel {

static constinit Logger Log("NodeCopier");

namespace {

/// Decides where the references in copied fields point to. For example, a copied screen must refer to its own close
/// button, and not to that of the original screen.
struct Counterparts final : CloneRules {
    std::unordered_map<const Object*, Object*> copies;  // the copy of each original node and component

    const Object* Instead(const Object& original) const override {
        if (const auto found = copies.find(&original); found != copies.end()) return found->second;
        // Some objects aren't copied, so the copy refers to the original object. These are assets, nodes and components
        // outside of the copied tree, and objects whose type has no `create` function. For all other objects, null
        // makes the caller copy them.
        const bool isShared = original.Counts().isOwned || !original.GetType().create ||
                              dynamic_cast<const EngineAsset*>(&original);
        return isShared ? &original : nullptr;
    }
};

}

/// Copies a node with its components and everything below it. Doesn't copy the fields of the components yet. So they
/// still have their default values, and `Copy` sets them afterwards. Adds each original node and component with its
/// copy to `copies`.
Ref<SceneNode> NodeCopier::CopyNodes(const SceneNode& node, std::unordered_map<const Object*, Object*>& copies) {
    const auto copy = New<SceneNode>(node._name);
    copies[&node] = copy.Get();
    copy->_tag = node._tag;
    copy->_layer = node._layer;
    copy->_isActiveSelf = node._isActiveSelf;
    // Until `NodeTree` adds the copy to a scene, it counts as a template. So its components don't run yet.
    copy->_isTemplate = true;
    copy->_components.reserve(node._components.size());
    for (const auto& component : node._components) {
        const auto& type = component->GetType();
        const auto newComponent = type.create ? Ref<Object>::Adopt(type.create()).Cast<Component>() : Ref<Component>();
        // If a class has no `VANTREL_TYPE` of its own, `GetType` returns the type of its base class. Then
        // `newComponent` is only an object of the base class, so don't use it.
        if (!newComponent || typeid(*newComponent) != typeid(*component)) {
            Log.ErrorFormat("{0} isn't copied: its class has no table of its own, or no default constructor",
                            component->ToString());
            continue;
        }
        copies[component.Get()] = newComponent.Get();
        newComponent->_node = copy;
        newComponent->_order = component->_order;
        if (component.Get() == node._transform.Get()) copy->_transform = newComponent.Cast<Transform>();
        copy->_components.push_back(newComponent);
    }
    copy->_children.reserve(node._children.size());
    for (const auto& child : node._children) {
        copy->_children.push_back(CopyNodes(*child, copies));
        copy->_children.back()->_parent = copy;
    }
    return copy;
}

/// Returns a copy of the node and everything below it. Copies the nodes first and their fields afterwards, because
/// fields can refer to any of the copied nodes.
Ref<SceneNode> NodeCopier::Copy(const SceneNode& node) {
    Counterparts counterparts;
    const auto copy = CopyNodes(node, counterparts.copies);
    for (const auto& [original, copied] : counterparts.copies) {
        // Copy only the fields that a template can set, which are those with a name in JSON. The others contain data
        // that exists only while the game runs.
        for (const auto* type = &original->GetType(); type; type = type->base)
            for (const auto& member : type->members)
                if (member.IsStored() && !member.json.empty())
                    CloneValue(*member.type, reinterpret_cast<const std::byte*>(original) + member.offset,
                               reinterpret_cast<std::byte*>(copied) + member.offset, &counterparts);
    }
    return copy;
}

}
