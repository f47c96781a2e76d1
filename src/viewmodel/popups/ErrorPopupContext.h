#pragma once

#include "core/EventSubscriber.h"
#include "core/timers/ThreadingTimer.h"
#include "services/errors/ErrorManager.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class FaultDto;

class ErrorPopupContextState : public StateFor<PopupType::ErrorPopup> {
public:
    String Message;
    /// Details that the player can copy for the support team.
    String ErrorData;
    String Caption;
    ErrorDialogResult Buttons = ErrorDialogResult::Continue;
    Action<ErrorDialogResult> OnDialogResult;
    ErrorType ErrorMessageType = ErrorType::Logic;
    /// The buttons "Retry" and "Log in again" are locked for this time.
    int32_t TimeoutMs = 0;
    Ref<vantrel::FaultDto> FaultDto;
};

VANTREL_ENUM(ButtonState, int32_t, Regular = 0, Recommended = 1, Disabled = 2)

/// A button of an error popup. "Retry" and "Log in again" can be locked for some seconds. They then show the remaining
/// time.
class ErrorPopupButtonContext : public Context {
    VANTREL_OBJECT(ErrorPopupButtonContext)
    struct Params {
        ButtonState State;
        ErrorDialogResult Result;
        int32_t TimeoutMs;
        Action<ErrorDialogResult> OnClick;
    };
    StringProperty Text;
    IntProperty StateId;
    IntProperty DialogResultId;

    void Set(const Params& params);
    void Click();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Show();

    Params _params{};
    int64_t _lockedUntil = 0;  // in ticks of `System::Clock().Elapsed()`
    Ref<ITimer> _timer;
};

/// Shows an error and asks the player what to do.
class ErrorPopupContext : public PopupContext<ErrorPopupContextState> {
    VANTREL_OBJECT(ErrorPopupContext)
    Child<ContextList<ErrorPopupButtonContext>> Buttons;
    StringProperty Message;
    StringProperty ErrorData;
    StringProperty CopyText;
    StringProperty Caption;
    IntProperty ErrorTypeId;
    /// 0 if the caption is empty, otherwise 1. Templates can use this value to show or hide the caption, but none does
    /// so at the moment.
    IntProperty TextContentTypeId;

    /// Copies `ErrorData` to the clipboard. The player can send these details to the support team.
    void OnCopy();
    /// Called when the player closes the popup without choosing a button. Works only if there is a "Continue" or "OK"
    /// button.
    void TryClose();

protected:
    void Set() override;
    void OnEnabled() override;
    void OnDisabled() override { _subscriber.Unsubscribe(); }

private:
    bool TryAddContinue();
    void PerformDialogResult(ErrorDialogResult result);

    EventSubscriber _subscriber;
};

}
