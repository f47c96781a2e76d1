#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Receives messages from plugins of the device. A plugin sends the name of a receiver, the name of a method and a
/// text. The main thread then passes the text to this method of the receiver. Register the method with VANTREL_TYPE.
///
///     class ViberReceiver : public Object { VANTREL_OBJECT(ViberReceiver) void OnLogin(const String& url); };
///     VANTREL_TYPE(ViberReceiver, Object, METHOD(OnLogin))
///     DeviceReceivers::Add("Viber", New<ViberReceiver>());
class DeviceReceivers {
public:
    /// Adds a receiver. It gets messages until the program ends, or until another receiver is added with the same name.
    static void Add(const String& name, Ref<Object> receiver);
    /// Starts to deliver messages. Messages that have already arrived are delivered too.
    static void Start();
    /// Calls the method of a receiver. Can only be used on the main thread. Returns false if there is no such receiver
    /// or method.
    static bool Deliver(const String& name, const String& method, const String& payload);
    /// Only for tests.
    static void Reset();
};

}
