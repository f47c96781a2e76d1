#pragma once

#include "engine/layout/RectTransform.h"
#include "engine/widgets/InputField.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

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
