#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Who takes the answers of the device's plugins. A plugin is told a receiver's name and sends it messages, each the
/// name of a method with one text: the receiver's registered method of that name runs on the main thread.
///
///     class ViberReceiver : public Object { VANTREL_OBJECT(ViberReceiver) void OnLogin(const String& url); };
///     VANTREL_TYPE(ViberReceiver, Object, "Viber", METHOD(OnLogin))
///     DeviceReceivers::Add("Viber", New<ViberReceiver>());
class DeviceReceivers {
public:
    /// Kept for the life of the program; a later one of the same name takes its place.
    static void Add(const String& name, Ref<Object> receiver);
    /// From now on messages are taken, those that came before included.
    static void Start();
    /// On the main thread. False when nobody of that name has the method.
    static bool Deliver(const String& name, const String& method, const String& payload);
    /// For tests.
    static void Reset();
};

}
