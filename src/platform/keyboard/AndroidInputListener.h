#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

VANTREL_FLAGS(AndroidInputButton, int32_t, Ok = 1, Cancel = 2, Copy = 4)
VANTREL_ENUM(AndroidInputType, int32_t, SingleLine = 1, MultiLine = 2, Password = 3, Number = 4)

/// Defaults and styles of the device's input box: data/Config/AndroidNativeKeyboardConfig.json.
class AndroidNativeKeyboardConfig : public ProjectConfigurationObject<AndroidNativeKeyboardConfig> {
    VANTREL_OBJECT(AndroidNativeKeyboardConfig)
    int32_t MaxLines = 4;
    int32_t MaxLength = 1000;
    String InputShapeStyle = "";
    String ButtonStyle = "";
    String ButtonBackground = "";
};

/// A text field that is typed into through the device's input box.
class IAndroidInputListener : public Interface {
public:
    virtual void OnRecieve(AndroidInputButton button, const String& text) = 0;
    /// The height of the keyboard in pixels.
    virtual void OnKeyboardSizeChange(int32_t size) = 0;
};

/// The device's input box, above its keyboard. It serves one field at a time. Main thread only.
class AndroidInputListener : public Object {
    VANTREL_OBJECT(AndroidInputListener)
    static AndroidInputListener& Instance();
    /// Whether this device has such a box.
    static bool IsAvailable();

    // Below 1 for the configured default.
    void SetMaxLines(int32_t maxLines);
    void SetMaxLength(int32_t maxLength);
    /// The field gets the result, in place of one that still waits.
    void Open(const Ref<IAndroidInputListener>& input, const String& text, AndroidInputButton buttons,
              AndroidInputType inputType);
    void SetCaretPositionToEnd();
    /// Asks for the height of the keyboard, for the callback alone.
    void GetKeyboardSize(Action<int32_t> callback);
    /// The last height that was told; 0 before the first.
    int32_t KeyboardSize() const noexcept { return _keyboardSize; }
    /// What the device tells are places on the screen; heights are counted from its lower end.
    void SetScreenHeight(int32_t pixels) noexcept { _screenHeight = pixels; }

    // Messages of the device.
    void AndroidInputSendOk(const String& text) { Finish(AndroidInputButton::Ok, text); }
    void AndroidInputSendCancel(const String& text) { Finish(AndroidInputButton::Cancel, text); }
    void AndroidInputSendCopy(const String& text) { Finish(AndroidInputButton::Copy, text); }
    void AndroidInputSendScreenClick(const String& text) { Finish(AndroidInputButton::Cancel, text); }
    void AndroidInputSendCloseClick(const String& text) { Finish(AndroidInputButton::Cancel, text); }
    void OnSizeChange(const String& position);

protected:
    void SetUp() override;

private:
    void Finish(AndroidInputButton button, const String& text);

    Ref<IAndroidInputListener> _androidInput;
    Action<int32_t> _onSizeChange;
    int32_t _keyboardSize = 0;
    int32_t _screenHeight = 0;
};

}
