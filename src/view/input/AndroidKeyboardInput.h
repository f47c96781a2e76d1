#pragma once

#include "core/EventNoExcept.h"
#include "engine/input/PointerEvent.h"
#include "engine/nodes/Component.h"
#include "engine/widgets/Text.h"
#include "platform/keyboard/AndroidInputListener.h"

namespace vantrel {

/// A text field that uses the input box of the device. The box appears above the keyboard.
class AndroidKeyboardInputBase : public Component {
    VANTREL_OBJECT(AndroidKeyboardInputBase)
public:
    // Settings of the input box. If `MaxLines` or `MaxLength` is 0, the value in `AndroidNativeKeyboardConfig` applies.
    int32_t MaxLines = 0;
    int32_t MaxLength = 0;
    AndroidInputType InputType = AndroidInputType::MultiLine;

    /// Raised when the text has changed.
    const EventNoExcept<> OnChange{"AndroidKeyboardInput.OnChange"};
    /// Raised with the height of the keyboard in pixels.
    const EventNoExcept<int32_t> OnKeyboardSizeChanged{"AndroidKeyboardInput.OnKeyboardSizeChanged"};
    const EventNoExcept<AndroidInputButton> OnButtonClick{"AndroidKeyboardInput.OnButtonClick"};

    const String& Text() const noexcept { return _text; }
    virtual void SetText(const String& text) { _text = text; }

    /// Opens the input box for this field. If the box is still open for another field, the other field doesn't receive
    /// its new text.
    void Open();
    bool IsShow() const noexcept { return _isShow; }

    // The input box calls these functions.
    void OnReceive(AndroidInputButton button, const String& text);
    void OnKeyboardSizeChange(int32_t size);

protected:
    /// Called before the box opens. Must copy the shown text to `_text`.
    virtual void SetInputText() {}

    String _text = "";

private:
    class Session;

    bool _isShow = false;
    /// If true, changes of the keyboard's height are ignored until the box closes. This is true if the height was
    /// already known when the box opened.
    bool _isHeightFixed = false;
    int32_t _keyboardHeight = 0;
};

/// Shows its text in a label and opens the input box when the player taps it.
class UUIAndroidKeyboardInput : public Implements<AndroidKeyboardInputBase, IHandlesPointerClick> {
    VANTREL_OBJECT(UUIAndroidKeyboardInput)
public:
    /// Shows the entered text. If null, the `Text` component of its own node is used.
    Link<vantrel::Text> Label;

    void SetText(const String& text) override;
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) Open();
    }

protected:
    void WhenCreated() override;
    void SetInputText() override;
};

}
