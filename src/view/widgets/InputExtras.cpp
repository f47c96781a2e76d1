#include "view/widgets/InputExtras.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(InputLinesLimiter, Component, FIELD(Input), FIELD(MaxLineCount))
VANTREL_TYPE(InputValidation, Component, FIELD(ValidationType))
VANTREL_TYPE(EmptyFieldOpener, Component, FIELD(Input))

void InputLinesLimiter::WhenCreated() {
    if (!Input) Input = Node()->Get<InputField>();
    if (Input) Input->AddValidator({this, &InputLinesLimiter::OnValidateInput});
}

char16_t InputLinesLimiter::OnValidateInput(const String& text, int32_t, char16_t added) const {
    const auto breaks = [](char16_t character) { return character == '\n' || character == '\r'; };
    // Reject a line break if the text already has `MaxLineCount` lines. A text with one line break has two lines. If a
    // validator returns 0, the field ignores the typed character.
    return breaks(added) && std::ranges::count_if(text.View(), breaks) + 1 >= MaxLineCount ? u'\0' : added;
}

void InputValidation::WhenEnabled() {
    if (const auto input = Node()->Get<InputField>()) input->AddValidator({this, &InputValidation::OnValidateInput});
}
void InputValidation::WhenDisabled() {
    if (const auto input = Node()->Get<InputField>()) input->RemoveValidator({this, &InputValidation::OnValidateInput});
}
char16_t InputValidation::OnValidateInput(const String&, int32_t, char16_t added) const {
    // An emoji consists of two surrogates, which are UTF-16 units from 0xD800 to 0xDFFF. If a validator returns 0, the
    // field ignores the typed character.
    const bool isSurrogate = added >= 0xD800 && added < 0xE000;
    return ValidationType == EInputValidationType::WithoutEmoji && isSurrogate ? 0 : added;
}

void EmptyFieldOpener::WhenCreated() {
    if (Input) Input->OnValueChanged.Subscribe({this, &EmptyFieldOpener::OnValueChanged});
}
void EmptyFieldOpener::OnPointerClick(PointerEvent& event) {
    if (event.dragging) return;
    const bool isEmptiedByPlayer = std::exchange(_isEmptiedByPlayer, false);
    if (Input && Input->Text() == "" && !isEmptiedByPlayer) Input->Activate();
}

}
