#include "view/shell/Popup.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "engine/nodes/SceneNode.h"
#include "net/ServerTimeManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/popups/AlertPopupContext.h"
#include "viewmodel/popups/ErrorPopupContext.h"

namespace vantrel {

static constinit Logger Log("Popup");

VANTREL_TYPE(Popup, BaseView, FIELD(PopupType), FIELD(Modal))

/// If the popup is already open, it stays visible, and the new context replaces the old one.
void Popup::Open(const Ref<Object>& state, Action<> close) {
    const bool wasOpened = std::exchange(_isOpened, true);
    const int32_t opening = ++_openings;
    if (wasOpened) {
        DisableContext();
        if (const auto old = Context().As<IPopupContext>())
            Guarded(Log, "OnClosed", [&] { old->OnClosed(); });
        SetContext(MakeContext());
    }
    if (const auto context = Context().As<IPopupContext>())
        // If the popup is opened again, the old context may still try to close it, for example when a request ends. So
        // the close action remembers its `opening`, and does nothing if `_openings` has changed since then.
        context->SetCloseAction([self = Link<Popup>(this), opening](bool sync) {
            if (self) self->CloseOpening(opening, sync);
        });
    _close = std::move(close);
    SetState(state);
    CloseAtDeadline(opening);
    // The popup is already visible, so only its new context must be enabled.
    if (wasOpened) return ShowContext();
    // `WhenEnabled` enables the context, but only if `_isOpened` is true. The engine calls it when a node becomes
    // active. The node of a new popup is active from the beginning, so the engine called `WhenEnabled` while
    // `_isOpened` was still false. So call it again.
    if (Node()->IsActiveSelf())
        Guarded(Log, "WhenEnabled", [&] { WhenEnabled(); });
    else
        Node()->SetActive(true);
    OnOpened();
}

/// Closes the popup, immediately if `sync` is true, otherwise in the next frame. `opening` is the value of `_openings`
/// when the popup was opened. Does nothing if the popup was opened again since then.
void Popup::CloseOpening(int32_t opening, bool sync) {
    const Ref held(this);
    if (!_isOpened || opening != _openings) return;
    if (sync) return _close.SafeInvoke();
    AppViewModel::CallOnNextFrame(Closing(), "Popup.Close");
}

Action<> Popup::Closing() {
    return [self = Link<Popup>(this), opening = _openings] {
        if (self) self->CloseOpening(opening, /*sync=*/true);
    };
}

void Popup::SetState(const Ref<Object>& state) {
    if (const auto context = Context().As<IContextWithState>()) context->SetState(state);
}

/// Closes the popup at the deadline of its state, for example when the offer in the popup ends. `opening` is the value
/// of `_openings` when the popup was opened. Does nothing if the popup was opened again since then.
void Popup::CloseAtDeadline(int32_t opening) {
    const auto context = Context().As<IContextWithState>();
    const auto state = context ? context->RawState().As<IDeadlineState>() : nullptr;
    const auto deadline = state ? state->Deadline() : std::nullopt;
    if (!_isOpened || opening != _openings || !deadline) return;
    const auto remaining = *deadline - AppModel::ServerTime().UtcNow();
    if (remaining > TimeSpan())
        // Check the deadline again after the remaining time. The client's estimate of the server's time may change
        // until then, so the deadline could still be in the future.
        CallLater(static_cast<float>(remaining.TotalSeconds()), [this, opening] { CloseAtDeadline(opening); });
    else
        CloseSelf();
}

void Popup::Close() {
    if (!_isOpened) return;
    _isOpened = false;
    Node()->SetActive(false);
    OnClosed();
    if (const auto context = Context().As<IPopupContext>()) context->OnClosed();
}

void Popup::TryCancel() {
    if (!_isOpened) return;
    OnTryCancel();
    // The contexts of alerts and errors decide whether the player must select a button. A `GlobalDataProtectionPopup`
    // always stays open, because the server refuses commands until the player accepts the terms of use.
    const auto context = Context();
    if (const auto alert = context.As<AlertPopupContext>())
        alert->CancelAlert();
    else if (const auto error = context.As<ErrorPopupContext>())
        error->TryClose();
    else if (PopupType != vantrel::PopupType::GlobalDataProtectionPopup)
        CloseSelf();
}

void Popup::EnableContext() {
    if (_isOpened || !AppModel::IsActive()) BaseView::EnableContext();
}

}
