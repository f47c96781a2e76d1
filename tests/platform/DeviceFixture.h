#pragma once

#include "base/Dictionary.h"
#include "core/CoreFixture.h"
#include "core/device/DeviceReceivers.h"
#include "services/device/DeviceInfoProvider.h"
#include "support/TestFolder.h"
#include "system/Device.h"

namespace vantrel {

/// Simulates the classes of a device. `calls` contains the calls of their methods, and `answers` the results by the
/// name of the method.
class ScriptedDevice {
public:
    ScriptedDevice() {
        DeviceManager::Reset();  // it may have cached that the device has no plugins
        DeviceReceivers::Start();
    }
    ~ScriptedDevice() {
        DeviceReceivers::Reset();
        DeviceManager::Reset();
    }

    void AddClass(const String& name) {
        device->SetClass(name, New<DeviceObject>([this](const String& method, std::span<const Value> arguments) {
                             std::string call(method.View());
                             for (const auto& argument : arguments) call.append(" ").append(argument.ToString().View());
                             calls.push_back(call);
                             return answers.GetValueOrDefault(method);
                         }));
    }

    const Ref<Device> device = New<Device>();
    std::vector<std::string> calls;
    Dictionary<String, Value> answers = Dictionary<String, Value>::New();

private:
    const Using<Device> _usingDevice{device};
};

class DeviceFixture : public CoreFixture, public ScriptedDevice {
protected:
    void Answer(const char* receiver, const char* method, const char* payload) {
        device->SendMessage(receiver, method, payload);
        Frame();
    }

    TestFolder folder;
};

}
