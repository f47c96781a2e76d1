#include "view/input/AndroidKeyboardInput.h"

#include "base/Register.h"
#include "engine/device/Screen.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(AndroidKeyboardInputBase, Component, "Orvandi.Plugins.Keyboard.AndroidKeyboardInputBase",
    FIELD(MaxLines),
    FIELD(MaxLength),
    FIELD(InputType),
    METHOD(Open))
VANTREL_TYPE(UUIAndroidKeyboardInput, AndroidKeyboardInputBase, "Orvandi.Plugins.Keyboard.UUIAndroidKeyboardInput",
    FIELD(Label))
VANTREL_TYPE(PlatformComponentChooser, Component, "Orvandi.Plugins.Keyboard.PlatformComponentChooser",
    FIELD(IosComponent),
    FIELD(AndroidComponent),
    FIELD(EditorComponent))

/// Receives the answers of the device. The text field may no longer exist at that time.
class AndroidKeyboardInputBase::Session : public Implements<Object, IAndroidInputListener> {
public:
    explicit Session(AndroidKeyboardInputBase* field) : _field(field) {}

    void OnRecieve(AndroidInputButton button, const String& text) override {
        if (_field) _field->OnRecieve(button, text);
    }
    void OnKeyboardSizeChange(int32_t size) override {
        if (_field) _field->OnKeyboardSizeChange(size);
    }

private:
    const Link<AndroidKeyboardInputBase> _field;
};

/// Opens the keyboard of the device.
void AndroidKeyboardInputBase::Open() {
    SetInputText();
    auto& keyboard = AndroidInputListener::Instance();
    keyboard.SetScreenHeight(Screen::Height());
    keyboard.SetMaxLines(MaxLines);
    keyboard.SetMaxLength(MaxLength);
    keyboard.Open(New<Session>(this), _text, AndroidInputButton::Ok, InputType);
    _isShow = true;
    // If the height of the keyboard is known from an earlier use, report it now. Further reports are then ignored until
    // the keyboard closes (`_isHeightFixed`).
    if (const int32_t size = keyboard.KeyboardSize()) {
        OnKeyboardSizeChange(size);
        _isHeightFixed = true;
    }
}

/// Called when the player has pressed a button of the keyboard.
void AndroidKeyboardInputBase::OnRecieve(AndroidInputButton button, const String& text) {
    const bool isChanged = text != _text;
    // All buttons except "Copy" close the keyboard.
    if (button != AndroidInputButton::Copy) {
        SetText(text);
        _isShow = _isHeightFixed = false;
        // Reports of the height were ignored until now, so report the last known one again.
        OnKeyboardSizeChange(_keyboardHeight);
    }
    if (isChanged) OnChange.Dispatch();
    OnButtonClick.Dispatch(button);
}

void AndroidKeyboardInputBase::OnKeyboardSizeChange(int32_t size) {
    if (_isHeightFixed) return;
    // Remember only the height of an open keyboard.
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

void PlatformComponentChooser::WhenStarted() {
    if (IosComponent) IosComponent->Destroy();
    if (AndroidComponent && !AndroidInputListener::IsAvailable()) AndroidComponent->Destroy();
}

}
