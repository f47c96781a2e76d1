/*
 * Lets a field of the game use Android's text box through a helper object on the device. Calls go
 * out by method name, and the answers come back by name to the instance that is registered in
 * `DeviceReceivers`. `Open` stores the field, and a later button or close callback ends in
 * `Finish`, which releases the field and passes on the text. Reports about the keyboard reach
 * `OnSizeChange` and go to one stored callback, which `Open` and `GetKeyboardSize` both overwrite.
 */
#include "platform/keyboard/AndroidInputListener.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/device/DeviceReceivers.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(AndroidNativeKeyboardConfig, Object,
    FIELD(MaxLines),
    FIELD(MaxLength),
    FIELD(InputShapeStyle),
    FIELD(ButtonStyle),
    FIELD(ButtonBackground))
VANTREL_TYPE(AndroidInputListener, Object,
    METHOD(AndroidInputSendOk),
    METHOD(AndroidInputSendCancel),
    METHOD(AndroidInputSendCopy),
    METHOD(AndroidInputSendScreenClick),
    METHOD(AndroidInputSendCloseClick),
    METHOD(OnSizeChange))

namespace {

constinit Logger Log("AndroidInputListener");

// `Instance` registers the object under this name, and the device receives the same name as the
// address for its answers.
constexpr char ManagerInstanceName[] = "AndroidInputListener";

constexpr char AndroidHelper[] = "com.orvandi.androidnativekeyboard.AndroidNativeKeyboardHelper";

Ref<DeviceObject> Plugin() {
    return System::Device().Call(AndroidHelper, "InitInstance").ToObject().Cast<DeviceObject>();
}

}

AndroidInputListener& AndroidInputListener::Instance() {
    // The reference lives on the heap and is never deleted, so no destructor runs for it when the
    // game ends.
    static auto& instance = *new Ref<AndroidInputListener>();
    if (!instance) {
        instance = New<AndroidInputListener>();
        DeviceReceivers::Add(ManagerInstanceName, instance);
    }
    return *instance;
}

bool AndroidInputListener::IsAvailable() { return AndroidCallsHelper(AndroidHelper).Exists(); }

/// Prepares Android's input box, in which the player enters the text for a field of the game. Sets its style and the
/// label of its button. Also sets the functions of this class that the box calls by name, for example when the player
/// taps the button. If the device has no input box, only writes a warning to the log.
void AndroidInputListener::SetUp() {
    const auto config = AndroidNativeKeyboardConfig::Instance();
    // The first call that throws skips the rest of the calls.
    try {
        const auto plugin = Plugin();
        // The last value names a method of this class, so the two must be renamed together.
        plugin->Call("SetButtonParams", {Value::Of(static_cast<int32_t>(AndroidInputButton::Ok)), Value::Of("Send"),
                                         Value::Of("AndroidInputSendOk")});
        plugin->Call("SetScreenClickCallback", {Value::Of("AndroidInputSendScreenClick")});
        plugin->Call("SetCloseKeyboardCallback", {Value::Of("AndroidInputSendCloseClick")});
        plugin->Call("SetStyle", {Value::Of(config->InputShapeStyle), Value::Of(config->ButtonStyle),
                                  Value::Of(config->ButtonBackground)});
        plugin->Call("SetOnSizeChangeCallback", {Value::Of("OnSizeChange")});
        plugin->Call("SetReceiver", {Value::Of(ManagerInstanceName)});
    } catch (const Exception& e) {
        Log.WarnFormat("AndroidInputListener = {0}", e.Message());
    }
}

void AndroidInputListener::SetMaxLines(int32_t maxLines) {
    // With a default of 4, both 0 and -3 send 4, while 1 is sent as it is.
    Plugin()->Call("SetMaxLines",
                   {Value::Of(maxLines < 1 ? AndroidNativeKeyboardConfig::Instance()->MaxLines : maxLines)});
}

void AndroidInputListener::SetMaxLength(int32_t maxLength) {
    Plugin()->Call("SetMaxLength",
                   {Value::Of(maxLength < 1 ? AndroidNativeKeyboardConfig::Instance()->MaxLength : maxLength)});
}

void AndroidInputListener::Open(const Ref<IAndroidInputListener>& input, const String& text,
                                AndroidInputButton buttons, AndroidInputType inputType) {
    // Both members are set before the box opens, so that its first answer already finds them.
    _androidInput = input;
    _onSizeChange = [input](int32_t size) { input->OnKeyboardSizeChange(size); };
    // The buttons are flags: Ok and Copy together are sent as 1 + 4 = 5.
    Plugin()->Call("Open", {Value::Of(text), Value::Of(static_cast<int32_t>(buttons)),
                            Value::Of(static_cast<int32_t>(inputType))});
}

void AndroidInputListener::SetCaretPositionToEnd() { Plugin()->Call("SetCaretToEnd"); }

void AndroidInputListener::GetKeyboardSize(Action<int32_t> callback) {
    _onSizeChange = std::move(callback);
    Plugin()->Call("GetKeyboardSize", {Value::Of(ManagerInstanceName), Value::Of("OnSizeChange")});
}

void AndroidInputListener::Finish(AndroidInputButton button, const String& text) {
    // Takes the field out first, so a second report for the same input finds null and does
    // nothing.
    const auto input = std::exchange(_androidInput, nullptr);
    if (!input) return;
    // Must come before `OnReceive`. If the field opens the box again from there, clearing
    // afterwards would erase its new callback.
    _onSizeChange = nullptr;
    input->OnReceive(button, text);
}

void AndroidInputListener::OnSizeChange(const String& position) {
    int32_t y = 0;
    if (!TryParse(position.ViewOrEmpty(), y)) return;
    // With a screen of 1920 pixels and the position "1200", the height is 720. `SetScreenHeight`
    // must have been called before.
    _keyboardSize = _screenHeight - y;
    _onSizeChange.SafeInvoke(_keyboardSize);
}

}
