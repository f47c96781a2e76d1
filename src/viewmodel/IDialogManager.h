#pragma once

#include "base/Action.h"
#include "base/Enum.h"
#include "base/String.h"
#include "viewmodel/Ask.h"

namespace vantrel {

enum class ErrorDialogResult : int32_t;
VANTREL_FLAGS(DialogResult, int32_t, None = 1, Ok = 2, Cancel = 4, Yes = 8, No = 16)
VANTREL_ENUM(ButtonColor, int32_t, Red = 0, Green = 1, Blue = 2)

/// The content of a message box.
class AlertPopupContextState : public Object {
public:
    String Title;
    String Message;
    String AdditionalText;
    String FirstButtonText;   // null for the usual text of the button
    String SecondButtonText;
    bool IsCancellable = false;
    /// True if the message contains markup.
    bool IsTextDirty = false;
    DialogResult Buttons = DialogResult::Ok;
    Action<DialogResult> OnDialogResult;
    ButtonColor FirstButtonColor = ButtonColor::Green;
};

/// Opens message boxes. To ask a question, use `Ask`.
class IDialogManager : public Interface {
public:
    /// Opens a message box of the game in the next frame.
    virtual void OpenMessageBox(const Ref<AlertPopupContextState>& box) = 0;
    /// Shows a message with an "OK" button.
    void OpenMessageBox(const String& message, const Action<>& onClosed = nullptr);

    // OpenNativeMessageBox() opens a message box of the operating system.
    virtual void OpenNativeMessageBox(const String& caption, const String& message, DialogResult buttons,
                                      Action<DialogResult> onClose) = 0;
    virtual void OpenNativeMessageBox(const String& caption, const String& message, ErrorDialogResult buttons,
                                      Action<ErrorDialogResult> onClose) = 0;
};

}
