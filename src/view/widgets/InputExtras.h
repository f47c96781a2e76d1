#pragma once

#include "engine/layout/RectTransform.h"
#include "engine/widgets/InputField.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// Limits the number of lines in an input field.
class InputLinesLimitator : public Component {
    VANTREL_OBJECT(InputLinesLimitator)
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

// The game doesn't use the classes below.

/// An input field for passwords. Its on-screen keyboard hides the text.
class InputFieldPasswordFix : public InputField {
    VANTREL_OBJECT(InputFieldPasswordFix)
};

/// Raises `Opened` when the player starts typing into a field, and `Closed` when the player stops. `Closed` contains
/// the text.
class UUIKeyboardOnChangeNotifier : public Component {
    VANTREL_OBJECT(UUIKeyboardOnChangeNotifier)
    Link<InputField> Input;
    Notice<> Opened;
    Notice<const String&> Closed;
    bool IsOpened() const noexcept { return _isOpened; }

protected:
    void WhenStarted() override;
    void EachFrame() override;

private:
    void OnEndEdit(String text);
    bool _isOpened = false;
};

/// Moves a chat up while the keyboard covers its lower end.
class UUIChatHeightModifier : public Component {
    VANTREL_OBJECT(UUIChatHeightModifier)
    Link<UUIKeyboardOnChangeNotifier> Notifier;
    Link<RectTransform> ContentContainer;
    /// The area below the chat. The keyboard may cover it, except for a strip with the height `Offset`.
    Link<RectTransform> OffsetContainer;
    int32_t Offset = 0;
    /// The device knows the height of its keyboard only after the keyboard has opened. So wait this time before asking
    /// for the height, in seconds.
    float FirstAttemptTime = 0.2f;

    /// `height` is in pixels. It is 0 if the keyboard was closed.
    void OnKeyboardSizeChange(int32_t height);

protected:
    void WhenStarted() override;

private:
    void WhenOpened();
    void WhenClosed(const String&);
    Routine AskForSize();

    Routine _asking;
};

}
