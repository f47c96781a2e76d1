/*
 * Builds message boxes and connects the player's answer to actions. `Question` fills in what all
 * boxes have in common, and the functions that return a box adjust its colour or button texts.
 * Nothing is shown until the box is passed to `Ask`, which sets its `OnDialogResult`, replacing an
 * earlier one, and opens it.
 */
#include "viewmodel/Ask.h"

#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

static Ref<AlertPopupContextState> Question(const String& text, DialogResult buttons) {
    const auto box = New<AlertPopupContextState>();
    box->Message = text;
    box->IsCancellable = true;
    box->Buttons = buttons;
    return box;
}

void Ask(const String& question, Action<> onYes, Action<> onNo, Action<> onClosed) {
    Ask(Question(question, DialogResult::Yes | DialogResult::No), std::move(onYes), std::move(onNo),
        std::move(onClosed));
}

/// Shows a question to the player and calls the action that belongs to the answer. `onClosed` is called if the player
/// closes the popup without an answer.
void Ask(const Ref<AlertPopupContextState>& question, Action<> onYes, Action<> onNo, Action<> onClosed) {
    // Copies the actions, because the parameters no longer exist when a later answer arrives.
    question->OnDialogResult = [=](DialogResult answer) {
        switch (answer) {
        // Boxes have either Yes and No or `Ok` and `Cancel`, so both pairs lead to the same two
        // actions.
        case DialogResult::Ok:
        case DialogResult::Yes: return onYes.SafeInvoke();
        case DialogResult::Cancel:
        case DialogResult::No: return onNo.SafeInvoke();
        case DialogResult::None: return onClosed.SafeInvoke();
        }
    };
    AppViewModel::Dialogs()->OpenMessageBox(question);
}

Ref<AlertPopupContextState> Warning(const String& question) {
    const auto box = Question(question, DialogResult::Yes | DialogResult::No);
    box->FirstButtonColor = ButtonColor::Red;
    return box;
}

Ref<AlertPopupContextState> Choice(const String& question, const String& firstButton, const String& secondButton) {
    const auto box = Question(question, DialogResult::Ok | DialogResult::Cancel);
    box->FirstButtonText = firstButton;
    box->SecondButtonText = secondButton;
    return box;
}

Ref<AlertPopupContextState> Suggestion(const String& message, const String& firstButton) {
    const auto box = Question(message, DialogResult::Ok);
    box->FirstButtonText = firstButton;
    return box;
}

void OfferSolution(const String& message, const char* buttonKey, Action<> openSolution) {
    // The solution is the second button, so it is passed as `onNo`. The null `onYes` makes the
    // first button only close the message.
    Ask(Choice(message, nullptr, Localized(buttonKey)), nullptr, std::move(openSolution));
}

}
