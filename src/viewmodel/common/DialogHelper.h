#pragma once

#include "base/List.h"
#include "services/errors/ErrorManager.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

/// Finds the buttons of a message box and their texts.
class DialogHelper {
public:
    // FetchButtons() and FetchButtonsName() split combined flags into single buttons: `Yes | No` into `Yes` and `No`.
    static List<DialogResult> FetchButtons(DialogResult buttons);
    static List<ErrorDialogResult> FetchButtons(ErrorDialogResult buttons);
    static List<String> FetchButtonsName(DialogResult buttons);
    static List<String> FetchButtonsName(ErrorDialogResult buttons);
    // Returns the text in the player's language. If there is none, returns the name of the enumeration value.
    static String FetchButtonTextByResult(DialogResult result);
    static String FetchButtonTextByResult(ErrorDialogResult result);
    // Returns the button with this text. Returns `None` if there is none.
    static DialogResult FetchDialogResultByButtonText(const String& text);
    static ErrorDialogResult FetchErrorDialogResultByButtonText(const String& text);
    /// Returns true if the button sends a request again. Such a button can be locked for some seconds, so that the
    /// player doesn't repeat the request too often.
    static bool HasTimer(ErrorDialogResult button) {
        return button == ErrorDialogResult::Retry || button == ErrorDialogResult::Relogin;
    }
};

}
