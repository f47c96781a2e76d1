#pragma once

#include "view/shell/BaseView.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// The view of a popup. It belongs to the top node of the popup's template:
///
///     Popup: {ContextType: AlertPopupContext, Modal: true}
///
/// If the state of the popup is an `IDeadlineState`, the popup closes automatically at that time.
class Popup : public Implements<BaseView, IPopupState> {
    VANTREL_OBJECT(Popup)
    vantrel::PopupType PopupType = vantrel::PopupType::None;  // the name of the template
    /// If true, no other popup can open in the same layer until this one is closed. Popups that should open in the
    /// meantime wait.
    bool Modal = false;

    vantrel::PopupType Type() const override { return PopupType; }
    bool IsModal() const override { return Modal; }
    bool IsOpened() const override { return _isOpened; }

    /// Shows the popup with a new context that contains `state`, even if the popup is already open. `close` is called
    /// when the popup should close, for example after a tap on one of its buttons. `PopupManager` passes an action that
    /// removes the popup from its list and then calls `Close`.
    void Open(const Ref<Object>& state, Action<> close);
    void Close();
    /// Returns an action that closes the popup. It does nothing if the popup was opened again in the meantime.
    Action<> Closing();
    /// Call this when the player taps beside the popup or presses the back key. Closes the popup, unless the player
    /// must select one of its buttons.
    void TryCancel();

protected:
    void EnableContext() override;
    /// Passes the state to the context. Override this if the context needs only a part of the state.
    virtual void SetState(const Ref<Object>& state);
    /// Closes the popup in the next frame.
    void CloseSelf() { CloseOpening(_openings, /*sync=*/false); }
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
