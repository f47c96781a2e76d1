#include "viewmodel/IDialogManager.h"

namespace vantrel {

void IDialogManager::OpenMessageBox(const String& message, DialogResult buttons, Action<DialogResult> callback,
                                    const String& secondButtonText) {
    auto box = New<AlertPopupContextState>();
    box->Message = message;
    box->IsCancellable = true;
    box->Buttons = buttons;
    box->OnDialogResult = std::move(callback);
    box->SecondButtonText = secondButtonText;
    OpenMessageBox(box);
}

void IDialogManager::Tell(const String& message, const Action<>& onClosed) {
    OpenMessageBox(message, DialogResult::Ok, [=](DialogResult) { onClosed.SafeInvoke(); });
}

}
