#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Creates nodes and components for plugins of the device. The plugins send messages to them by name.
class PluginsHelper {
public:
    /// Creates a node. If a node with this name already exists, returns it and logs an error.
    static Link<SceneNode> CreateOrGetNode(const String& name, bool keepAcrossScenes);
    /// Adds a component to the node. If the node already has this component, returns it and logs an error. Returns null
    /// if `node` is null.
    template <class T>
    static Link<T> AddComponentOrUseExists(const Link<SceneNode>& node) {
        return AddComponentOrUseExists(node, *TypeOf<T>).template As<T>();
    }
    /// Creates a node with the name of the class. The node is kept when the scene changes.
    template <class T>
    static Link<T> CreateNodeWithComponent() {
        return CreateNodeWithComponent(*TypeOf<T>).template As<T>();
    }

private:
    static Link<Component> AddComponentOrUseExists(const Link<SceneNode>& node, const TypeInfo& type);
    static Link<Component> CreateNodeWithComponent(const TypeInfo& type);
};

/// From now on, passes messages from plugins to the components of a node. A message names the node and the method. The
/// engine calls this function at the start.
void ReceiveDeviceMessages();

}
