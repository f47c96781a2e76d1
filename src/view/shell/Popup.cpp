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

VANTREL_TYPE(Popup, BaseView, "Assets.Core.Views.Popup", FIELD(PopupType), FIELD(Modal))

/// Shows the popup with a new context and passes `state` to the context. If the popup is already open, closes its old
/// context first.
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
        // Each context can only close the popup that it was created for. If the popup is opened again, `_openings`
        // grows, and the old context can't close it any more.
        context->SetCloseAction([self = Link<Popup>(this), opening](bool sync) {
            if (self) self->CloseOpening(opening, sync);
        });
    _close = std::move(close);
    SetState(state);
    CloseAtDeadline(opening);
    // The popup is already visible, so only its new context must be enabled.
    if (wasOpened) return ShowContext();
    // If the node is already active, `SetActive` wouldn't call `WhenEnabled`. The engine called it when it created the
    // node, but `_isOpened` was false then, so the context wasn't enabled.
    if (Node()->IsActiveSelf())
        Guarded(Log, "WhenEnabled", [&] { WhenEnabled(); });
    else
        Node()->SetActive(true);
    OnOpened();
}

/// Closes the popup, immediately or in the next frame. Does nothing if it was opened again in the meantime.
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

/// Closes the popup when its offer or event ends. `opening` is the number of this opening. Does nothing if the popup
/// was opened again in the meantime.
void Popup::CloseAtDeadline(int32_t opening) {
    const auto context = Context().As<IContextWithState>();
    const auto state = context ? context->RawState().As<IDeadlineState>() : nullptr;
    const auto deadline = state ? state->Deadline() : std::nullopt;
    if (!_isOpened || opening != _openings || !deadline) return;
    const auto remaining = *deadline - AppModel::ServerTime().UtcNow();
    if (remaining > TimeSpan())
        // When the remaining time is over, check the deadline again, because the server's clock may have been corrected
        // in the meantime.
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

/// Called when the player taps beside the popup or presses the back key.
void Popup::TryCancel() {
    if (!_isOpened) return;
    OnTryCancel();
    // A `GlobalDataProtectionPopup` stays open, because a command waits for the player's answer.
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
