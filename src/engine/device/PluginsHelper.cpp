#include "engine/device/PluginsHelper.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/device/DeviceReceivers.h"
#include "engine/FrameQueue.h"
#include "engine/nodes/NodeEvent.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("PluginsHelper");

/// Creates a node. If a node with this name already exists, logs an error and returns the existing one. If
/// `keepAcrossScenes` is true, the node isn't destroyed when the scene changes.
Link<SceneNode> PluginsHelper::CreateOrGetNode(const String& name, bool keepAcrossScenes) {
    if (String::IsNullOrEmpty(name)) throw ArgumentNullException("name");
    auto node = SceneNode::Find(name);
    if (node)
        // Plugins find the node by its name, so there must be only one with this name.
        Log.ErrorFormat("Receiver {0} already created! You must remove receiver from scene", name);
    else
        node = SceneNode::Create(name);
    if (keepAcrossScenes) node->KeepAcrossScenes();
    return node;
}

/// Adds a component to the node. If the node already has a component of this type, logs an error and returns the
/// existing component.
Link<Component> PluginsHelper::AddComponentOrUseExists(const Link<SceneNode>& node, const TypeInfo& type) {
    if (!node) {
        Log.ErrorFormat("There is no node for component {0}", type.Name());
        return nullptr;
    }
    for (const auto& component : node->GetAll<Component>()) {
        if (!type.fromObject(component.Get())) continue;
        Log.ErrorFormat("Component {0} already created on game object {1}", type.Name(), node->Name());
        return component;
    }
    return node->Add(type);
}

Link<Component> PluginsHelper::CreateNodeWithComponent(const TypeInfo& type) {
    const auto component = AddComponentOrUseExists(CreateOrGetNode(type.name, /*keepAcrossScenes=*/true), type);
    if (!component) Log.ErrorFormat("Can't create component {0}", type.Name());
    return component;
}

void ReceiveDeviceMessages() {
    System::Device().SetMessageHandler([](const String& receiver, const String& method, const String& payload) {
        FrameQueue::Add([=] {
            if (DeviceReceivers::Deliver(receiver, method, payload)) return;
            const auto node = SceneNode::Find(receiver);
            if (!node || !SendMessage(*node, method, Value::Of(payload)))
                Log.ErrorFormat("Nobody takes the device's message {0} to {1}", method, receiver);
        });
    });
}

}
