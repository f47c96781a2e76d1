#include "view/input/AndroidKeyboardInput.h"

#include "base/Register.h"
#include "engine/device/Screen.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(AndroidKeyboardInputBase, Component,
    FIELD(MaxLines),
    FIELD(MaxLength),
    FIELD(InputType),
    METHOD(Open))
VANTREL_TYPE(UUIAndroidKeyboardInput, AndroidKeyboardInputBase, FIELD(Label))

/// Passes the entered text and the height of the keyboard from the device to the text field. Does nothing if the field
/// has been destroyed in the meantime, for example because its screen was closed.
class AndroidKeyboardInputBase::Session : public Implements<Object, IAndroidInputListener> {
public:
    explicit Session(AndroidKeyboardInputBase* field) : _field(field) {}

    void OnReceive(AndroidInputButton button, const String& text) override {
        if (_field) _field->OnReceive(button, text);
    }
    void OnKeyboardSizeChange(int32_t size) override {
        if (_field) _field->OnKeyboardSizeChange(size);
    }

private:
    const Link<AndroidKeyboardInputBase> _field;
};

void AndroidKeyboardInputBase::Open() {
    SetInputText();
    auto& keyboard = AndroidInputListener::Instance();
    keyboard.SetScreenHeight(Screen::Height());
    keyboard.SetMaxLines(MaxLines);
    keyboard.SetMaxLength(MaxLength);
    keyboard.Open(New<Session>(this), _text, AndroidInputButton::Ok, InputType);
    _isShow = true;
    // The height of the keyboard is known after its first use. Then report this height at once, and ignore the reports
    // of the device until the keyboard closes.
    if (const int32_t size = keyboard.KeyboardSize()) {
        OnKeyboardSizeChange(size);
        _isHeightFixed = true;
    }
}

/// Called when the player has pressed a button of the keyboard.
void AndroidKeyboardInputBase::OnReceive(AndroidInputButton button, const String& text) {
    const bool isChanged = text != _text;
    // The button `Copy` leaves the keyboard open and doesn't change the text of the field. All other buttons close the
    // keyboard.
    if (button != AndroidInputButton::Copy) {
        SetText(text);
        _isShow = _isHeightFixed = false;
        // When the keyboard closes, `OnKeyboardSizeChanged` is raised once more. It still reports the height of the
        // open keyboard, not 0.
        OnKeyboardSizeChange(_keyboardHeight);
    }
    if (isChanged) OnChange.Dispatch();
    OnButtonClick.Dispatch(button);
}

void AndroidKeyboardInputBase::OnKeyboardSizeChange(int32_t size) {
    if (_isHeightFixed) return;
    // Remember the height of the open keyboard, because `OnReceive` reports it once more when the keyboard closes.
    if (_isShow) _keyboardHeight = size;
    OnKeyboardSizeChanged.Dispatch(size);
}

void UUIAndroidKeyboardInput::WhenCreated() {
    if (!Label) Label = Node()->Get<vantrel::Text>();
}

void UUIAndroidKeyboardInput::SetText(const String& text) {
    AndroidKeyboardInputBase::SetText(text);
    if (Label) Label->SetText(text);
}

void UUIAndroidKeyboardInput::SetInputText() {
    if (Label) _text = Label->GetText();
}

}
