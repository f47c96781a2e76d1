/*
 * Shows an alert either as an `AlertPopup` of the game or as a message box of the system, which
 * gets button names and reports a text that is turned back into a result.
 */
#include "view/shell/DialogManager.h"

#include "core/Locator.h"
#include "platform/dialogs/NativeDialogsManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/common/DialogHelper.h"

namespace vantrel {

void DialogManager::OpenMessageBox(const Ref<AlertPopupContextState>& box) {
    AppViewModel::Alerts()->Open(PopupType::AlertPopup, box);
}

// Serves both enums, because `FetchButtonsName` accepts either type of `buttons`.
template <class TResult>
static void OpenNative(const String& caption, const String& message, TResult buttons, Action<const String&> onClick) {
    Service<NativeDialogsManager>()->ShowMessageBox(caption, message, DialogHelper::FetchButtonsName(buttons),
                                                    /*cancellable=*/false, std::move(onClick));
}

void DialogManager::OpenNativeMessageBox(const String& caption, const String& message, DialogResult buttons,
                                         Action<DialogResult> onClose) {
    // The box reports a text, not an enum value, so this lookup must know the same names that
    // `FetchButtonsName` gave to the buttons.
    OpenNative(caption, message, buttons, [onClose](const String& text) {
        onClose.SafeInvoke(DialogHelper::FetchDialogResultByButtonText(text));
    });
}

void DialogManager::OpenNativeMessageBox(const String& caption, const String& message, ErrorDialogResult buttons,
                                         Action<ErrorDialogResult> onClose) {
    // The same path, but the text needs the lookup for `ErrorDialogResult`.
    OpenNative(caption, message, buttons, [onClose](const String& text) {
        onClose.SafeInvoke(DialogHelper::FetchErrorDialogResultByButtonText(text));
    });
}

}
