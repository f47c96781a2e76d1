#pragma once

#include "engine/widgets/InputField.h"

namespace vantrel {

/// Limits the number of lines in an input field.
class InputLinesLimiter : public Component {
    VANTREL_OBJECT(InputLinesLimiter)
    Link<InputField> Input;
    int32_t MaxLineCount = 1;

protected:
    void WhenCreated() override;

private:
    char16_t OnValidateInput(const String& text, int32_t place, char16_t added) const;
};

VANTREL_ENUM(EInputValidationType, int32_t, WithoutEmoji = 0)

/// Prevents the player from typing emoji into the input field of the same node.
class InputValidation : public Component {
    VANTREL_OBJECT(InputValidation)
    EInputValidationType ValidationType = EInputValidationType::WithoutEmoji;

protected:
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    char16_t OnValidateInput(const String& text, int32_t place, char16_t added) const;
};

/// Put this on the search button beside a search field. If the field is empty, a tap on the button lets the player type
/// into it. This doesn't happen if the player has just deleted the text. The tap then only searches for the empty text,
/// which shows the whole list again.
class EmptyFieldOpener : public Implements<Component, IHandlesPointerClick> {
    VANTREL_OBJECT(EmptyFieldOpener)
    Link<InputField> Input;

    void OnPointerClick(PointerEvent& event) override;

private:
    void WhenCreated() override;
    void OnValueChanged(String text) { _isEmptiedByPlayer = text == "" && Input->IsFocused(); }

    bool _isEmptiedByPlayer = false;
};

}
