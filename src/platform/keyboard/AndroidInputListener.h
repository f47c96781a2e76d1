#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

VANTREL_FLAGS(AndroidInputButton, int32_t, Ok = 1, Cancel = 2, Copy = 4)
VANTREL_ENUM(AndroidInputType, int32_t, SingleLine = 1, MultiLine = 2, Password = 3, Number = 4)

/// Default values and styles of `AndroidInputListener`: data/Config/AndroidNativeKeyboardConfig.json.
class AndroidNativeKeyboardConfig : public ProjectConfigurationObject<AndroidNativeKeyboardConfig> {
    VANTREL_OBJECT(AndroidNativeKeyboardConfig)
    int32_t MaxLines = 4;
    int32_t MaxLength = 1000;
    String InputShapeStyle = "";
    String ButtonStyle = "";
    String ButtonBackground = "";
};

/// A text field of the game. When the player taps the field, the text is entered with `AndroidInputListener`, which
/// then passes the result to the field.
class IAndroidInputListener : public Interface {
public:
    virtual void OnReceive(AndroidInputButton button, const String& text) = 0;
    /// `size` is the height of the keyboard in pixels.
    virtual void OnKeyboardSizeChange(int32_t size) = 0;
};

/// Android's own input box, which appears above the on-screen keyboard. The player enters the text for a field of the
/// game in this box. Only one field can use the box at a time. Use this class only on the main thread.
class AndroidInputListener : public Object {
    VANTREL_OBJECT(AndroidInputListener)
    static AndroidInputListener& Instance();
    /// Returns true if this device has an input box.
    static bool IsAvailable();

    // If the value is below 1, the default from `AndroidNativeKeyboardConfig` is used.
    void SetMaxLines(int32_t maxLines);
    void SetMaxLength(int32_t maxLength);
    /// Opens the input box for the field `input`, which receives the entered text. If the box is still open for another
    /// field, that field receives nothing.
    void Open(const Ref<IAndroidInputListener>& input, const String& text, AndroidInputButton buttons,
              AndroidInputType inputType);
    void SetCaretPositionToEnd();
    /// Requests the height of the keyboard, and passes it to `callback`. Also calls `callback` when the height changes
    /// later. Careful: only one receiver is possible, so the field that uses the input box no longer gets the height.
    void GetKeyboardSize(Action<int32_t> callback);
    /// Returns the last known height of the keyboard, or 0 if it isn't known yet.
    int32_t KeyboardSize() const noexcept { return _keyboardSize; }
    /// Sets the height of the screen. The device only sends the position of the keyboard's upper edge, so the height of
    /// the keyboard is calculated from both.
    void SetScreenHeight(int32_t pixels) noexcept { _screenHeight = pixels; }

    // The device calls these functions by name when the player closes the input box or taps one of its buttons, and
    // when the keyboard's height changes.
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
