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

constexpr char MessageBoxesClass[] = "com.orvandi.nativedialogs.NativeDialogsHelper";
constexpr char OtherDialogsClass[] = "com.orvandi.nativedialogs.InputDialogsHelper";
constexpr char ReceiverName[] = "NativeDialogsPluginReceiver";

class NativeDialogsReceiver : public Object {
    VANTREL_OBJECT(NativeDialogsReceiver)
    Action<const String&> Answered;
    void MessageBoxButtonClicked(const String& payload) { Answered(payload); }
};
VANTREL_TYPE(NativeDialogsReceiver, Object, METHOD(MessageBoxButtonClicked))

/// Creates an object of a class of the device's platform, for example a Java class on Android. Returns null if the
/// device has no such class.
Ref<DeviceObject> Make(const char* className) {
    try {
        return System::Device().New(className);
    } catch (const DeviceException&) {
        return nullptr;
    }
}

}

NativeDialogsManager::NativeDialogsManager() noexcept = default;
NativeDialogsManager::~NativeDialogsManager() = default;

/// Creates two objects of the device's platform, for example Java objects on Android. One shows message boxes, the
/// other shows dialogs with input fields and progress dialogs. Some devices have only one of them or none. The device
/// sends the player's answers to `receiver`, which passes them to OnAnswer().
void NativeDialogsManager::Initialize() {
    if (_messageBoxes || _otherDialogs) return;
    _messageBoxes = Make(MessageBoxesClass);
    _otherDialogs = Make(OtherDialogsClass);
    if (!_messageBoxes && !_otherDialogs) return Log.Info("This device has no dialogs of its own");
    auto receiver = New<NativeDialogsReceiver>();
    receiver->Answered = {this, &NativeDialogsManager::OnAnswer};
    DeviceReceivers::Add(ReceiverName, receiver);
}

/// Shows a dialog of the device. `helper` is the device's object that shows the dialog, or null if the device has none.
/// `kind` is the name of this object's method, for example "messageBox". `values` contains the texts of the input
/// fields. `onAnswer` is called when the player selects a button.
void NativeDialogsManager::Show(const Ref<DeviceObject>& helper, const char* kind, const String& caption,
                                const String& message, const List<String>& buttons, const List<String>& values,
                                bool cancellable, OnEntered onAnswer) {
    if (!helper) return Log.WarnFormat("The device can't show a {0}", kind);
    constexpr int32_t MaxButtons = 3;
    if (buttons.IsNullOrEmpty() || buttons.Count() > MaxButtons)
        return Log.Debug("Buttons count should be from 1 to 3");
    const auto id = helper
                        ->Call(kind, {Value::Of(caption), Value::Of(message), Value::Of(buttons), Value::Of(values),
                                      Value::Of(ReceiverName), Value::Of(cancellable)})
                        .To<int32_t>();
    _actions.Set(id, std::move(onAnswer));  // the answer will contain this id
}

void NativeDialogsManager::ShowMessageBox(const String& caption, const String& message, const List<String>& buttons,
                                          bool cancellable, OnClick onClick) {
    Show(_messageBoxes, "messageBox", caption, message, buttons, List<String>::New(), cancellable,
         [onClick](const List<String>& answer) { onClick.SafeInvoke(answer[0]); });
}

void NativeDialogsManager::ShowPromptMessageBox(const String& caption, const String& message, const String& prompt,
                                                const List<String>& buttons, bool cancellable, OnEntered onEntered) {
    Show(_otherDialogs, "promptMessageBox", caption, message, buttons, {prompt}, cancellable, std::move(onEntered));
}

void NativeDialogsManager::ShowSecurePromptMessageBox(const String& caption, const String& message,
                                                      const String& prompt, const List<String>& buttons,
                                                      bool cancellable, OnEntered onEntered) {
    Show(_otherDialogs, "securePromptMessageBox", caption, message, buttons, {prompt}, cancellable,
         std::move(onEntered));
}

void NativeDialogsManager::ShowLoginPasswordMessageBox(const String& caption, const String& message,
                                                       const String& login, const String& password,
                                                       const List<String>& buttons, bool cancellable,
                                                       OnEntered onEntered) {
    Show(_otherDialogs, "loginPasswordMessageBox", caption, message, buttons, {login, password}, cancellable,
         std::move(onEntered));
}

void NativeDialogsManager::ShowProgressDialog(const String& caption, const String& message, bool cancellable) {
    if (_otherDialogs)
        _otherDialogs->Call("progressDialog", {Value::Of(caption), Value::Of(message), Value::Of(cancellable)});
}

void NativeDialogsManager::HideProgressDialog() {
    if (_otherDialogs) _otherDialogs->Call("hideProgressDialog");
}

/// Ignores incomplete answers. A complete one is "PromptMessageBox\n7\nOK\nMy name", for example.
void NativeDialogsManager::OnAnswer(const String& payload) {
    // The number of lines after the id, for each kind of dialog. There is one line for the button, and one for each
    // input field.
    static const Dictionary<String, int32_t> AnswerSizes = {{"MessageBox", 1},
                                                            {"PromptMessageBox", 2},
                                                            {"SecurePromptMessageBox", 2},
                                                            {"LoginPasswordMessageBox", 3}};
    const auto lines = payload.Split('\n');
    const int32_t answerSize = AnswerSizes.GetValueOrDefault(lines[0]);  // 0 for an unknown kind
    int32_t id = 0;
    constexpr int32_t LinesBeforeAnswer = 2;
    if (answerSize == 0 || lines.Count() < LinesBeforeAnswer + answerSize || !TryParse(lines[1].View(), id)) return;
    OnEntered action;
    if (!_actions.TryGetValue(id, action))
        return Log.WarnFormat("NativeDialogs: Action with id {0} was not found", id);
    _actions.Remove(id);
    action.SafeInvoke(lines.Skip(LinesBeforeAnswer).Take(answerSize));
}

}
