#pragma once

#include "viewmodel/IDialogManager.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// The base class of popups that show a message or a question with up to three buttons. A button without text is
/// hidden.
template <class TState>
class AlertBaseContext : public PopupContext<TState> {
public:
    BoolProperty IsCancellable;
    StringProperty Title;
    StringProperty Message;
    StringProperty AdditionalText;
    StringProperty FirstButtonText;
    StringProperty SecondButtonText;
    StringProperty ThirdButtonText;
    IntProperty FirstButtonColor;

    /// Called when the player closes the popup without choosing a button.
    virtual void CancelAlert() = 0;
    void FirstButtonClickCallback() { OnButton(0); }
    void SecondButtonClickCallback() { OnButton(1); }
    void ThirdButtonClickCallback() { OnButton(2); }

protected:
    virtual void OnButton(int32_t button) = 0;
};

/// The members of `AlertBaseContext` that templates use. Put this macro into the `VANTREL_TYPE` table of each subclass.
#define VANTREL_ALERT_MEMBERS                                                                               \
    FIELD(IsCancellable), FIELD(Title), FIELD(Message), FIELD(AdditionalText), FIELD(FirstButtonText),       \
        FIELD(SecondButtonText), FIELD(ThirdButtonText), FIELD(FirstButtonColor), METHOD(CancelAlert),       \
        METHOD(FirstButtonClickCallback), METHOD(SecondButtonClickCallback), METHOD(ThirdButtonClickCallback)

/// The popup that `Ask` and `IDialogManager::OpenMessageBox` open. It shows a question or a message.
class AlertPopupContext : public AlertBaseContext<AlertPopupContextState> {
    VANTREL_OBJECT(AlertPopupContext)
    /// True if the message contains markup.
    BoolProperty IsTextDirty;

    void CancelAlert() override;

protected:
    void Set() override;
    void OnButton(int32_t button) override;

private:
    void Answer(DialogResult result);

    List<DialogResult> _buttons;
};

}
