#pragma once

#include "base/List.h"
#include "services/errors/ErrorManager.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

/// The buttons of message boxes and what stands on them.
class DialogHelper {
public:
    // Of a set, one by one, from the lowest on.
    static List<DialogResult> FetchButtons(DialogResult buttons);
    static List<ErrorDialogResult> FetchButtons(ErrorDialogResult buttons);
    static List<String> FetchButtonsName(DialogResult buttons);
    static List<String> FetchButtonsName(ErrorDialogResult buttons);
    // In the player's language; the result's own name when there is no text.
    static String FetchButtonTextByResult(DialogResult result);
    static String FetchButtonTextByResult(ErrorDialogResult result);
    // `None` for a text that is on no button.
    static DialogResult FetchDialogResultByButtonText(const String& text);
    static ErrorDialogResult FetchErrorDialogResultByButtonText(const String& text);
    /// Whether such a button may press itself after a while.
    static bool HasTimer(ErrorDialogResult button) {
        return button == ErrorDialogResult::Retry || button == ErrorDialogResult::Relogin;
    }
};

}
