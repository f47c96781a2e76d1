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

/// Calling the device's side failed: a missing class or method, or a failure in there.
class DeviceException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.DeviceException")
};

/// One of the device's classes, or an object that it handed out. Methods are called by name.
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

/// An array that the device handed out. A static field of a class is read by calling its name.
class DeviceArray : public Object {
public:
    explicit DeviceArray(List<Ref<DeviceObject>> items) : Items(std::move(items)) {}

    const List<Ref<DeviceObject>> Items;
};

/// The way to the device's own plugin classes, which answer by their results or later by messages. A machine without
/// them has none of the classes; what it has in their place, and what a test scripts, is added with `SetClass`.
class Device : public Object {
public:
    /// `System::Device().Call("com.orvandi.deviceinfo.DeviceInfo", "GetDpi").To<int32_t>()`. What the call throws
    /// reaches the caller; a class that isn't there throws `DeviceException`.
    Value Call(const String& className, const String& method, std::initializer_list<Value> arguments = {}) const;
    /// A new object of a class, which answers to the method "new" for it.
    Ref<DeviceObject> New(const String& className) const;
    /// The application as the device sees it.
    Ref<DeviceObject> Activity() const { return GetClass("android.app.Activity"); }

    Ref<DeviceObject> GetClass(const String& name) const;
    void SetClass(const String& name, Ref<DeviceObject> itsClass);

    /// A message of the device's side to a receiver known by name, with one text. From any thread.
    void SendMessage(const String& receiver, const String& method, const String& payload);
    /// Who takes the messages, on the thread that sends them, to hand them to their receivers on the main thread. Those
    /// that came earlier follow at once.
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
