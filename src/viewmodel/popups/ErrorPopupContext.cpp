#include "viewmodel/popups/ErrorPopupContext.h"

#include "base/DateTime.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "engine/device/Clipboard.h"
#include "net/FaultDto.h"
#include "services/game/GameServerConnectionStatus.h"
#include "system/Clock.h"
#include "system/System.h"
#include "viewmodel/common/DialogHelper.h"

namespace vantrel {

VANTREL_TYPE(ErrorPopupButtonContext, Context, FIELD(Text), FIELD(StateId), FIELD(DialogResultId), METHOD(Click))
VANTREL_TYPE(ErrorPopupContext, PopupContextBase,
    FIELD(PopupState), FIELD(Buttons), FIELD(Message), FIELD(ErrorData), FIELD(CopyText), FIELD(Caption),
    FIELD(ErrorTypeId), FIELD(TextContentTypeId), METHOD(OnCopy), METHOD(TryClose))

void ErrorPopupButtonContext::Set(const Params& params) {
    _params = params;
    DialogResultId.Set(params.Result);
    // Only "Retry" and "Log in again" can be locked. This prevents that the player repeats the failed request too
    // often.
    const auto locked = TimeSpan::FromMilliseconds(DialogHelper::HasTimer(params.Result) ? params.TimeoutMs : 0);
    _lockedUntil = (System::Clock().Elapsed() + locked).Ticks();
    Show();
}

/// Updates the button each second, because it shows how long it is still locked. The timer calls its callback on
/// another thread, but properties can only be set on the main thread.
void ErrorPopupButtonContext::OnEnabled() {
    constexpr int32_t OneSecond = 1000;
    _timer = CommonTimerCreator::Create(
        [context = Weak(this)] {
            MainThread::Enqueue("ErrorPopupButtonContext", [context] {
                if (const auto button = context.Lock()) button->Show();
            });
        },
        OneSecond, OneSecond);
    Show();
}

void ErrorPopupButtonContext::OnDisabled() {
    if (const auto timer = std::exchange(_timer, nullptr)) timer->Dispose();
}

/// Shows the text of the button. While it is locked, it also shows the remaining seconds.
void ErrorPopupButtonContext::Show() {
    const auto remaining = TimeSpan(_lockedUntil - System::Clock().Elapsed().Ticks());
    const auto text = DialogHelper::FetchButtonTextByResult(_params.Result);
    if (remaining > TimeSpan()) {
        StateId.Set(ButtonState::Disabled);
        Text.SetFormat("{0} ({1}s)", text, static_cast<int64_t>(std::ceil(remaining.TotalSeconds())));
        return;
    }
    StateId.Set(_params.State);
    Text.Set(text);
    // The button isn't locked any more, so it needs no further updates. OnDisabled() stops the timer.
    OnDisabled();
}

void ErrorPopupButtonContext::Click() {
    if (StateId != ButtonState::Disabled) _params.OnClick.SafeInvoke(_params.Result);
}

/// Shows the error message and its buttons. The recommended button has a special colour. Normally this is the first
/// one.
void ErrorPopupContext::Set() {
    TryAddContinue();  // the connection may already be back
    const auto& state = *CurrentState();
    Caption.Set(state.Caption);
    // The support team needs no details about an everyday refusal. It only offers "Continue", but so do some errors of
    // the connection or of a server.
    const bool isRefusal = state.ErrorMessageType == ErrorType::Logic && state.Buttons == ErrorDialogResult::Continue;
    ErrorData.Set(isRefusal ? String("") : state.ErrorData);
    CopyText.SetLocalizedValue("forms-settings-about-copy");
    Message.Set(state.Message);
    ErrorTypeId.Set(state.ErrorMessageType);
    TextContentTypeId.Set(state.Caption == "" ? 0 : 1);
    auto buttons = List<ErrorPopupButtonContext::Params>::New();
    const auto results = DialogHelper::FetchButtons(state.Buttons);
    // The button "Download" means that the client is outdated. Only a new version solves this problem, so recommend
    // this button.
    const bool isOutdated = results.Contains(ErrorDialogResult::Download);
    for (const auto result : results) {
        const bool isRecommended = isOutdated ? result == ErrorDialogResult::Download : buttons.Count() == 0;
        buttons.Add({isRecommended ? ButtonState::Recommended : ButtonState::Regular, result, state.TimeoutMs,
                     {this, &ErrorPopupContext::PerformDialogResult}});
    }
    Buttons->Set(buttons);
}

void ErrorPopupContext::OnEnabled() {
    _subscriber.Subscribe<GlobalEventConnectionChanged>("ErrorPopupContext", [this](const auto&) {
        if (CurrentState() && TryAddContinue()) Set();
    });
}

/// Adds the button "Continue" to a message about a lost connection if the connection is back. After several failures,
/// such a message only offers a new login at first. Doesn't add the button if a tutorial requires a new login. Returns
/// false if there is nothing to change.
bool ErrorPopupContext::TryAddContinue() {
    auto& state = *CurrentState();
    const bool isAboutConnection = state.ErrorMessageType == ErrorType::Connection && state.FaultDto;
    if (!isAboutConnection || state.Buttons != ErrorDialogResult::Relogin || GameServerConnectionStatus::IsLost())
        return false;
    constexpr auto Available = ErrorDialogResult::Relogin | ErrorDialogResult::Continue;
    state.Buttons = state.Buttons | AppModel::Errors().GetButtons(*state.FaultDto, ErrorSource::GameCommand,
                                                                  /*forceRelogin=*/false, Available);
    return true;
}

void ErrorPopupContext::OnCopy() {
    Clipboard::SetText(ErrorData.Value());
    CopyText.SetLocalizedValue("common-copiedToClipboard");
}

void ErrorPopupContext::TryClose() {
    // Closing the popup has the same effect as "Continue" or "OK". If the popup has neither of these buttons, the
    // player must choose another one, so the popup stays open.
    for (const auto closingButton : {ErrorDialogResult::Continue, ErrorDialogResult::Ok})
        if (DialogHelper::FetchButtons(CurrentState()->Buttons).Contains(closingButton))
            return PerformDialogResult(closingButton);
}

void ErrorPopupContext::PerformDialogResult(ErrorDialogResult result) {
    const auto state = CurrentState();
    CloseImmediately();
    state->OnDialogResult.SafeInvoke(result);
}

}
