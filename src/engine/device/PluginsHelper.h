#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Creates nodes that receive messages from plugins. A plugin is a class of the device's platform, for example of
/// Android. Each message contains the name of the node that must receive it.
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
    /// Creates a node and adds a component of the class `T`. The node gets the name of this class, so plugins can find
    /// it. It is kept when the scene changes.
    template <class T>
    static Link<T> CreateNodeWithComponent() {
        return CreateNodeWithComponent(*TypeOf<T>).template As<T>();
    }

private:
    static Link<Component> AddComponentOrUseExists(const Link<SceneNode>& node, const TypeInfo& type);
    static Link<Component> CreateNodeWithComponent(const TypeInfo& type);
};

/// From now on, passes messages from plugins to their receivers. A message contains the name of the receiver and of the
/// method to call. The receiver is a node or an object in `DeviceReceivers`. The engine calls this in its first frame.
/// A plugin is a class of the device's platform, for example of Android. Plugins can send on any thread, but the
/// messages are handled on the main thread.
void ReceiveDeviceMessages();

}
