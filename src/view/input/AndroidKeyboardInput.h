#pragma once

#include "core/EventNoExcept.h"
#include "engine/input/PointerEvent.h"
#include "engine/nodes/Component.h"
#include "engine/widgets/Text.h"
#include "platform/keyboard/AndroidInputListener.h"

namespace vantrel {

/// A text field that is typed into through the device's own input box, above its keyboard.
class AndroidKeyboardInputBase : public Component {
    VANTREL_OBJECT(AndroidKeyboardInputBase)
public:
    // Of the input box. Below 1 for the configured default.
    int32_t MaxLines = 0;
    int32_t MaxLength = 0;
    AndroidInputType InputType = AndroidInputType::MultiLine;

    /// The text is another one now.
    const EventNoExcept<> OnChange{"AndroidKeyboardInput.OnChange"};
    /// The height of the keyboard in pixels.
    const EventNoExcept<int32_t> OnKeyboardSizeChanged{"AndroidKeyboardInput.OnKeyboardSizeChanged"};
    const EventNoExcept<AndroidInputButton> OnButtonClick{"AndroidKeyboardInput.OnButtonClick"};

    const String& Text() const noexcept { return _text; }
    virtual void SetText(const String& text) { _text = text; }

    /// Opens the input box for this field, in place of another one.
    void Open();
    bool IsShow() const noexcept { return _isShow; }

    // What comes of it.
    void OnRecieve(AndroidInputButton button, const String& text);
    void OnKeyboardSizeChange(int32_t size);

protected:
    /// Brings in what the field shows, before it is edited.
    virtual void SetInputText() {}

    String _text = "";

private:
    class Session;

    bool _isShow = false;
    /// The height was known when the box opened, and stays until it closes.
    bool _isLocked = false;
    int32_t _offsetY = 0;
};

/// Shows its text in a widget, and opens the input box when it is touched.
class UUIAndroidKeyboardInput : public Implements<AndroidKeyboardInputBase, ITakesPointerClick> {
    VANTREL_OBJECT(UUIAndroidKeyboardInput)
public:
    /// That of its own node when a template names none.
    Link<vantrel::Text> Label;

    void SetText(const String& text) override;
    void OnPointerClick(PointerEvent&) override { Open(); }

protected:
    void WhenCreated() override;
    void SetInputText() override;
};

/// Leaves of a field's components the one that is made for this device.
class PlatformComponentChooser : public Component {
    VANTREL_OBJECT(PlatformComponentChooser)
public:
    Link<Component> IosComponent;
    Link<Component> AndroidComponent;
    /// Also that of a desktop.
    Link<Component> EditorComponent;

protected:
    void WhenStarted() override;
};

}
