#pragma once

#include "viewmodel/IDialogManager.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A question with up to three buttons; one without a text isn't there.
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

    /// The player wants to get rid of it without a button.
    virtual void CancelAlert() = 0;
    void FirstButtonClickCallback() { OnButton(0); }
    void SecondButtonClickCallback() { OnButton(1); }
    void ThirdButtonClickCallback() { OnButton(2); }

protected:
    virtual void OnButton(int32_t button) = 0;
};

/// The members that alerts have in common, for their type tables.
#define VANTREL_ALERT_MEMBERS                                                                               \
    FIELD(IsCancellable), FIELD(Title), FIELD(Message), FIELD(AdditionalText), FIELD(FirstButtonText),       \
        FIELD(SecondButtonText), FIELD(ThirdButtonText), FIELD(FirstButtonColor), METHOD(CancelAlert),       \
        METHOD(FirstButtonClickCallback), METHOD(SecondButtonClickCallback), METHOD(ThirdButtonClickCallback)

/// The game's own message box.
class AlertPopupContext : public AlertBaseContext<AlertPopupContextState> {
    VANTREL_OBJECT(AlertPopupContext)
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
