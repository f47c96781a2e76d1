#pragma once

#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Makes the nodes and components by whose names the device's plugins call back.
class PluginsHelper {
public:
    /// An existing node of this name is used, which is logged as an error: there should be none.
    static Link<SceneNode> CreateOrGetNode(const String& name, bool keepAcrossScenes);
    /// Likewise for a component. Absent without a node.
    template <class T>
    static Link<T> AddComponentOrUseExists(const Link<SceneNode>& node) {
        return AddComponentOrUseExists(node, *TypeOf<T>).template As<T>();
    }
    /// On a node named after the class, which stays across scenes.
    template <class T>
    static Link<T> CreateNodeWithComponent() {
        return CreateNodeWithComponent(*TypeOf<T>).template As<T>();
    }

private:
    static Link<Component> AddComponentOrUseExists(const Link<SceneNode>& node, const TypeInfo& type);
    static Link<Component> CreateNodeWithComponent(const TypeInfo& type);
};

/// Hands the messages of the device's side to the components of the node that they name: its method of that name gets
/// the text. The engine calls it when it begins.
void ReceiveDeviceMessages();

}
