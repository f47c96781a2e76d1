#include "platform/dialogs/NativeDialogsManager.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "core/device/DeviceReceivers.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

namespace {

constinit Logger Log("NativeDialogsManager");

constexpr char HelperClass[] = "com.orvandi.nativedialogs.NativeDialogsHelper";
constexpr char ReceiverName[] = "NativeDialogsPluginReceiver";

class NativeDialogsReceiver : public Object {
    VANTREL_OBJECT(NativeDialogsReceiver)
    Action<const String&> Answered;
    void MessageBoxButtonClicked(const String& payload) { Answered(payload); }
};
VANTREL_TYPE(NativeDialogsReceiver, Object, "Orvandi.Plugins.NativeDialogs.NativeDialogsReceiver",
    METHOD(MessageBoxButtonClicked))

}

NativeDialogsManager::NativeDialogsManager() noexcept = default;
NativeDialogsManager::~NativeDialogsManager() = default;

void NativeDialogsManager::Initialize() {
    if (_helper) return;
    try {
        _helper = System::Device().New(HelperClass);
    } catch (const DeviceException&) {
        return Log.Warn(
            "Due to platform specific NativeDialogsPluginManager was designed to run only on iOS/Android device. Plugin "
            "function call has no effect on other platforms.");
    }
    auto receiver = New<NativeDialogsReceiver>();
    receiver->Answered = {this, &NativeDialogsManager::OnAnswer};
    DeviceReceivers::Add(ReceiverName, receiver);
}

void NativeDialogsManager::ShowMessageBox(const String& caption, const String& message, const List<String>& buttons,
                                          bool cancelable, OnClick onClick) {
    if (!_helper) return Log.Warn("NativeDialogs plugin was not initialized");
    if (buttons.IsNullOrEmpty() || buttons.Count() > 3) return Log.Debug("Buttons count should be from 1 to 3");
    const auto id = _helper
                        ->Call("messageBox", {Value::Of(caption), Value::Of(message), Value::Of(buttons),
                                              Value::Of(List<String>::New()), Value::Of(ReceiverName),
                                              Value::Of(cancelable)})
                        .To<int32_t>();
    _actions.Set(id, std::move(onClick));
}

void NativeDialogsManager::OnAnswer(const String& payload) {
    const auto lines = payload.Split('\n');
    int32_t id = 0;
    if (lines.Count() < 3 || lines[0] != "MessageBox" || !TryParse(lines[1].View(), id)) return;
    OnClick action;
    if (!_actions.TryGetValue(id, action))
        return Log.WarnFormat("NativeDialogs: Action with id {0} was not found", id);
    _actions.Remove(id);
    action.SafeInvoke(lines[2]);
}

}
