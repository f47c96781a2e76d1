#include "viewmodel/IDialogManager.h"

namespace vantrel {

Ref<AlertPopupContextState> Warning(const String& question, Action<> onYes) {
    const auto box = New<AlertPopupContextState>();
    box->Message = question;
    box->IsCancellable = true;
    box->Buttons = DialogResult::Yes | DialogResult::No;
    box->FirstButtonColor = ButtonColor::Red;
    box->OnDialogResult = [onYes = std::move(onYes)](DialogResult answer) {
        if (answer == DialogResult::Yes) onYes();
    };
    return box;
}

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

void IDialogManager::Ask(const Ref<AlertPopupContextState>& question, Action<> onYes) {
    question->OnDialogResult = [onYes = std::move(onYes)](DialogResult answer) {
        if (answer == DialogResult::Yes || answer == DialogResult::Ok) onYes();
    };
    OpenMessageBox(question);
}

void IDialogManager::Ask(const String& question, Action<> onYes, DialogResult buttons) {
    const auto box = New<AlertPopupContextState>();
    box->Message = question;
    box->IsCancellable = true;
    box->Buttons = buttons;
    Ask(box, std::move(onYes));
}

void IDialogManager::Tell(const String& message, const Action<>& onClosed) {
    OpenMessageBox(message, DialogResult::Ok, [=](DialogResult) { onClosed.SafeInvoke(); });
}

}
