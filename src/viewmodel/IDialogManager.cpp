/*
 * Builds a cancellable message box from a plain text and passes it to the virtual overload.
 */
#include "viewmodel/IDialogManager.h"

namespace vantrel {

void IDialogManager::OpenMessageBox(const String& message, const Action<>& onClosed) {
    const auto box = New<AlertPopupContextState>();
    box->Message = message;
    box->IsCancellable = true;
    // `onClosed` is null by default, hence `SafeInvoke`.
    box->OnDialogResult = [=](DialogResult) { onClosed.SafeInvoke(); };
    OpenMessageBox(box);
}

}
