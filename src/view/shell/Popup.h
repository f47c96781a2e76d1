#pragma once

#include "view/shell/BaseView.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// The view of a popup, at the top of its template:
///
///     Popup: {PopupType: AlertPopup, ContextType: AlertPopupContext, Modal: true}
///
/// A popup whose record is an `IDeadlineState` closes by itself at that moment.
class Popup : public Implements<BaseView, IPopupState> {
    VANTREL_OBJECT(Popup)
    vantrel::PopupType PopupType = vantrel::PopupType::None;
    /// Others of its layer wait for it.
    bool Modal = false;

    vantrel::PopupType Type() const override { return PopupType; }
    bool IsModal() const override { return Modal; }
    bool IsOpened() const override { return _isOpened; }

    /// An open one shows the new record, in a new context. `close` is how it has itself closed.
    void Open(const Ref<Object>& state, Action<> close);
    void Close();
    /// Closes it when it is called, unless it has been opened anew since.
    Action<> Closing();
    /// The player wants to get rid of it.
    void TryCancel();

protected:
    void EnableContext() override;
    /// Gives its context the record that it was opened with.
    virtual void TakeState(const Ref<Object>& state);
    /// In the next frame.
    void CloseSelf() { CloseOpening(_openings, false); }
    virtual void OnOpened() {}
    virtual void OnClosed() {}
    virtual void OnTryCancel() {}

private:
    void CloseOpening(int32_t opening, bool sync);
    void CloseAtDeadline(int32_t opening);

    Action<> _close;
    bool _isOpened = false;
    int32_t _openings = 0;
};

}
