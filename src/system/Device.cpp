#include "system/Device.h"

namespace vantrel {

Value Device::Call(const String& className, const String& method, std::initializer_list<Value> arguments) const {
    return GetClass(className)->Call(method, arguments);
}

Ref<DeviceObject> Device::New(const String& className) const {
    return Call(className, "new").ToObject().Cast<DeviceObject>();
}

Ref<DeviceObject> Device::GetClass(const String& name) const {
    const std::lock_guard lock(_mutex);
    Ref<DeviceObject> found;
    if (!_classes.TryGetValue(name, found)) throw DeviceException("The device has no class " + name);
    return found;
}

void Device::SetClass(const String& name, Ref<DeviceObject> itsClass) {
    const std::lock_guard lock(_mutex);
    _classes.Set(name, std::move(itsClass));
}

/// If the game isn't ready to receive messages yet, keeps the message until it is.
void Device::SendMessage(const String& receiver, const String& method, const String& payload) {
    Action<const String&, const String&, const String&> handler;
    {  // Release the lock before the handler runs, because the handler may use this object too.
        const std::lock_guard lock(_mutex);
        if (!_handler) return _early.Add({receiver, method, payload});
        handler = _handler;
    }
    handler(receiver, method, payload);
}

void Device::SetMessageHandler(Action<const String&, const String&, const String&> handler) {
    auto early = List<Message>::New();
    {  // Release the lock before the handler runs, because the handler may use this object too.
        const std::lock_guard lock(_mutex);
        _handler = handler;
        if (handler) std::swap(early, _early);
    }
    for (const auto& message : early) handler(message.Receiver, message.Method, message.Payload);
}

}
