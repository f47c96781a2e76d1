#include "viewmodel/popups/AlertPopupContext.h"

#include "base/Register.h"
#include "viewmodel/common/DialogHelper.h"

namespace vantrel {

VANTREL_TYPE(AlertPopupContext, PopupContextBase, FIELD(PopupState), VANTREL_ALERT_MEMBERS, FIELD(IsTextDirty))

/// Shows a message with up to three buttons. If the state contains no text for a button, the button gets its usual
/// text, such as "Yes".
void AlertPopupContext::Set() {
    const auto& state = *CurrentState();
    _buttons = DialogHelper::FetchButtons(state.Buttons);
    const auto setButtonText = [this](StringProperty& property, int32_t button, const String& text) {
        if (button >= _buttons.Count())
            property.Set("");
        else
            property.Set(text.IsNull() ? DialogHelper::FetchButtonTextByResult(_buttons[button]) : text);
    };
    Title.Set(state.Title);
    Message.Set(state.Message);
    AdditionalText.Set(state.AdditionalText);
    setButtonText(FirstButtonText, 0, state.FirstButtonText);
    setButtonText(SecondButtonText, 1, state.SecondButtonText);
    setButtonText(ThirdButtonText, 2, nullptr);
    // A single button with its own text, such as "Buy boosts", starts an action. The player must also be able to
    // refuse, so add a second button that only closes the message.
    if (state.IsCancellable && _buttons.Count() == 1 && !state.FirstButtonText.IsNull()) {
        _buttons.Add(DialogResult::None);
        SecondButtonText.SetLocalizedValue("global-app_close");
    }
    IsCancellable.Set(state.IsCancellable);
    IsTextDirty.Set(state.IsTextDirty);
    FirstButtonColor.Set(state.FirstButtonColor);
}

void AlertPopupContext::Answer(DialogResult result) {
    // Closing the popup can remove its context, so keep the state for the callback.
    const auto state = CurrentState();
    CloseImmediately();
    state->OnDialogResult.SafeInvoke(result);
}

void AlertPopupContext::OnButton(int32_t button) {
    if (button < _buttons.Count())
        Answer(_buttons[button]);
    else
        CloseImmediately();
}

void AlertPopupContext::CancelAlert() {
    if (IsCancellable) Answer(DialogResult::None);
}

}
