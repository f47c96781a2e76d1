/*
 * Routes text messages from the device to methods of registered objects. The handler that Start()
 * installs moves each message to the main thread, where Deliver() looks up the receiver by its
 * name and the method in the receiver's type. The table of receivers has no lock of its own, so it
 * must stay on that thread.
 */
#include "core/device/DeviceReceivers.h"

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

namespace {

constinit Logger Log("DeviceReceivers");

/// Returns all receivers by their names. Can only be used on the main thread.
Dictionary<String, Ref<Object>>& All() {
    static auto& all = *new Dictionary<String, Ref<Object>>(Dictionary<String, Ref<Object>>::New());
    return all;
}

}

void DeviceReceivers::Add(const String& name, Ref<Object> receiver) {
    if (String::IsNullOrEmpty(name)) throw ArgumentNullException("name");
    All().Set(name, std::move(receiver));
}

void DeviceReceivers::Start() {
    System::Device().SetMessageHandler([](const String& name, const String& method, const String& payload) {
        // Captures copies of the three strings, because the task may run after the handler has
        // returned.
        MainThread::Enqueue("DeviceReceivers", [=] {
            if (!Deliver(name, method, payload))
                Log.ErrorFormat("Nobody takes the device's message {0} to {1}", method, name);
        });
    });
}

bool DeviceReceivers::Deliver(const String& name, const String& method, const String& payload) {
    // This reference keeps the receiver alive during the call, even if its method replaces it in
    // the table.
    const auto receiver = All().GetValueOrDefault(name);
    const auto* member = receiver ? receiver->GetType().FindMember(method.View()) : nullptr;
    // Methods with two or more parameters are refused, because there is only one argument to pass.
    if (!member || member->kind != MemberKind::Method || member->parameters.size() > 1) return false;
    const Value argument = Value::Of(payload);
    member->call(receiver.Get(), &argument, nullptr);
    return true;
}

void DeviceReceivers::Reset() { All().Clear(); }

}
