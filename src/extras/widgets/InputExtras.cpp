#include "extras/widgets/InputExtras.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "engine/graphics/Canvas.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "platform/keyboard/AndroidInputListener.h"

namespace vantrel {

VANTREL_TYPE(InputFieldPasswordFix, InputField)
VANTREL_TYPE(UUIKeyboardOnChangeNotifier, Component, FIELD(Input))
VANTREL_TYPE(UUIChatHeightModifier, Component,
    FIELD(Notifier), FIELD(ContentContainer), FIELD(OffsetContainer), FIELD(Offset), FIELD(FirstAttemptTime))

void UUIKeyboardOnChangeNotifier::WhenStarted() {
    if (Input) Input->OnEndEdit.Subscribe({this, &UUIKeyboardOnChangeNotifier::OnEndEdit});
}
void UUIKeyboardOnChangeNotifier::OnEndEdit(String text) {
    _isOpened = false;
    Closed.Raise(text);
}
void UUIKeyboardOnChangeNotifier::EachFrame() {
    if (_isOpened || !Input || !Input->IsFocused()) return;
    _isOpened = true;
    Opened.Raise();
}

void UUIChatHeightModifier::WhenStarted() {
    if (!Notifier) return;
    Notifier->Opened.Subscribe({this, &UUIChatHeightModifier::WhenOpened});
    Notifier->Closed.Subscribe({this, &UUIChatHeightModifier::WhenClosed});
}

void UUIChatHeightModifier::WhenOpened() {
    if (!AndroidInputListener::IsAvailable()) return;
    // If the keyboard was open before, its height is known, so move the chat immediately. Otherwise, ask the device.
    if (const int32_t size = AndroidInputListener::Instance().KeyboardSize(); size != 0)
        return OnKeyboardSizeChange(size);
    StartRoutine(Routine(_asking = AskForSize()));
}

Routine UUIChatHeightModifier::AskForSize() {
    co_yield New<WaitForSeconds>(FirstAttemptTime);
    AndroidInputListener::Instance().GetKeyboardSize({this, &UUIChatHeightModifier::OnKeyboardSizeChange});
}

void UUIChatHeightModifier::WhenClosed(const String&) {
    if (_asking) StopRoutine(std::exchange(_asking, Routine()));
    OnKeyboardSizeChange(0);
}

/// Moves the chat up, so that the on-screen keyboard doesn't cover it. `height` is the height of the keyboard in
/// pixels.
void UUIChatHeightModifier::OnKeyboardSizeChange(int32_t height) {
    const auto* canvas = ContentContainer ? Canvas::Of(ContentContainer->Node().Get()) : nullptr;
    if (!canvas) return;
    // The keyboard may cover most of the area below the chat (`OffsetContainer`). Only the part `Offset` of this area
    // must stay visible. For example, the keyboard has the height 300, the area 100, and `Offset` is 20. Then the
    // keyboard may cover 80 of the area, so the chat moves up by 220.
    const float coverableHeight = (OffsetContainer ? OffsetContainer->Height() : 0) - static_cast<float>(Offset);
    const float keyboardHeight = static_cast<float>(height) / canvas->Root().ScaleFactor();
    auto position = ContentContainer->LocalPosition();
    position.y = height > 0 ? std::max(keyboardHeight - coverableHeight, 0.0f) : 0;
    ContentContainer->SetLocalPosition(position);
}

}
