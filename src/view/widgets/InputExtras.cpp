#include "view/widgets/InputExtras.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "platform/keyboard/AndroidInputListener.h"

namespace vantrel {

VANTREL_TYPE(InputLinesLimitator, Component, "Assets.Mobile.View.Common.InputLinesLimitator",
    FIELD(Input), FIELD(MaxLineCount))
VANTREL_TYPE(InputValidation, Component, "Assets.Mobile.View.Common.InputValidation", FIELD(ValidationType))
VANTREL_TYPE(EmptyFieldOpener, Component, nullptr, FIELD(Input))
VANTREL_TYPE(InputFieldPasswordFix, InputField, "Assets.Mobile.View.Common.InputFieldPasswordFix")
VANTREL_TYPE(UUIKeyboardOnChangeNotifier, Component, "Assets.Mobile.View.Common.UUIKeyboardOnChangeNotifier",
    FIELD(Input))
VANTREL_TYPE(UUIChatHeightModifier, Component, "Assets.Core.Views.EngineUI.UUIChatHeightModifier",
    FIELD(Notifier), FIELD(ContentContainer), FIELD(OffsetContainer), FIELD(Offset), FIELD(FirstAttemptTime))

void InputLinesLimitator::WhenCreated() {
    if (!Input) Input = Node()->Get<InputField>();
    if (Input) Input->AddValidator({this, &InputLinesLimitator::OnValidateInput});
}

char16_t InputLinesLimitator::OnValidateInput(const String& text, int32_t, char16_t added) const {
    const auto breaks = [](char16_t character) { return character == '\n' || character == '\r'; };
    // A text with one line break has two lines. The result 0 means that the typed character is ignored.
    return breaks(added) && std::ranges::count_if(text.View(), breaks) + 1 >= MaxLineCount ? u'\0' : added;
}

void InputValidation::WhenEnabled() {
    if (const auto input = Node()->Get<InputField>()) input->AddValidator({this, &InputValidation::OnValidateInput});
}
void InputValidation::WhenDisabled() {
    if (const auto input = Node()->Get<InputField>()) input->RemoveValidator({this, &InputValidation::OnValidateInput});
}
char16_t InputValidation::OnValidateInput(const String&, int32_t, char16_t added) const {
    // Emoji consist of two UTF-16 units, which lie in this range.
    return ValidationType == EInputValidationType::WithoutEmoji && added >= 0xD800 && added < 0xE000 ? 0 : added;
}

void EmptyFieldOpener::WhenCreated() {
    if (Input) Input->OnValueChanged.Subscribe({this, &EmptyFieldOpener::OnValueChanged});
}
void EmptyFieldOpener::OnPointerClick(PointerEvent&) {
    const bool isEmptiedByPlayer = std::exchange(_isEmptiedByPlayer, false);
    if (Input && Input->Text() == "" && !isEmptiedByPlayer) Input->Activate();
}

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
    // The size of the keyboard is known if it was open before.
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

/// Moves the chat up, so that the on-screen keyboard doesn't cover it.
void UUIChatHeightModifier::OnKeyboardSizeChange(int32_t height) {
    const auto* canvas = ContentContainer ? Canvas::Of(ContentContainer->Node().Get()) : nullptr;
    if (!canvas) return;
    // `OffsetContainer` is the area below the chat. The keyboard may cover this area, except for the part `Offset`,
    // which stays visible.
    const float heightBelow = (OffsetContainer ? OffsetContainer->Height() : 0) - static_cast<float>(Offset);
    const float covered = static_cast<float>(height) / canvas->Root().ScaleFactor();
    auto position = ContentContainer->LocalPosition();
    position.y = height > 0 ? std::max(covered - heightBelow, 0.0f) : 0;
    ContentContainer->SetLocalPosition(position);
}

}
