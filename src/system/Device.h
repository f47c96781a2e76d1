#pragma once

#include <initializer_list>
#include <mutex>
#include <span>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/List.h"
#include "base/Value.h"

namespace vantrel {

/// Thrown if a call to a plugin of the device fails, for example because the class or method doesn't exist.
class DeviceException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.DeviceException")
};

/// A class or object of the device's platform, for example of Android. Call() calls a method by its name. It can also
/// read a static field.
class DeviceObject : public Object {
public:
    using Handler = Func<Value(const String& method, std::span<const Value> arguments)>;
    explicit DeviceObject(Handler handler) : _handler(std::move(handler)) {}

    Value Call(const String& method, std::initializer_list<Value> arguments = {}) const {
        return _handler(method, {arguments.begin(), arguments.size()});
    }

private:
    Handler _handler;
};

/// An array of objects of the device's platform.
class DeviceArray : public Object {
public:
    explicit DeviceArray(List<Ref<DeviceObject>> items) : Items(std::move(items)) {}

    const List<Ref<DeviceObject>> Items;
};

/// Gives access to the plugin classes of the device's platform, for example Android. These classes return results
/// directly, or send messages to the game later. A desktop computer has no such classes, so the program adds
/// replacements for some of them with SetClass(). Tests do this too.
class Device : public Object {
public:
    /// Calls a method of a class: `System::Device().Call("com.orvandi.deviceinfo.DeviceInfo", "GetDpi").To<int32_t>()`.
    /// Exceptions of the method are passed on. Throws `DeviceException` if the class doesn't exist.
    Value Call(const String& className, const String& method, std::initializer_list<Value> arguments = {}) const;
    /// Creates an object of a class, by calling its method "new".
    Ref<DeviceObject> New(const String& className) const;
    /// The object that represents the application on the device.
    Ref<DeviceObject> Activity() const { return GetClass("android.app.Activity"); }

    Ref<DeviceObject> GetClass(const String& name) const;
    void SetClass(const String& name, Ref<DeviceObject> itsClass);

    /// Called by plugins to send a message to a receiver in the game. Can be called from any thread.
    void SendMessage(const String& receiver, const String& method, const String& payload);
    /// Sets the function that receives the messages of plugins. It is called on the thread on which the plugin sends
    /// the message, so it must itself pass the message on to the main thread. Messages that were sent before a handler
    /// was set are delivered at once. Null removes the handler.
    void SetMessageHandler(Action<const String&, const String&, const String&> handler);

private:
    struct Message {
        String Receiver, Method, Payload;
    };

    mutable std::mutex _mutex;
    Dictionary<String, Ref<DeviceObject>> _classes = Dictionary<String, Ref<DeviceObject>>::New();
    Action<const String&, const String&, const String&> _handler;
    List<Message> _early = List<Message>::New();
};

}
