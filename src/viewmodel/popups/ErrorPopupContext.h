#pragma once

#include "core/timers/ThreadingTimer.h"
#include "services/errors/ErrorManager.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class FaultDto;

class ErrorPopupContextState : public Object {
public:
    String Message;
    /// For the report to the support.
    String ErrorData;
    String Caption;
    ErrorDialogResult Buttons = ErrorDialogResult::Continue;
    Action<ErrorDialogResult> OnDialogResult;
    ErrorType ErrorMessageType = ErrorType::Logic;
    /// How long the buttons that try again are locked.
    int32_t TimeoutMs = 0;
    Ref<vantrel::FaultDto> FaultDto;
};

VANTREL_ENUM(ButtonState, int32_t, Regular = 0, Recommended = 1, Disabled = 2)

/// A button of an error popup. One that tries again may be locked for a while and counts down.
class ErrorPopupButtonContext : public SimpleContext {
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
    int64_t _lockedUntil = 0;  // ticks of the device's clock
    Ref<ITimer> _timer;
};

/// Tells the player of any failure and asks what to do.
class ErrorPopupContext : public PopupContext<ErrorPopupContextState> {
    VANTREL_OBJECT(ErrorPopupContext)
    Child<ContextList<ErrorPopupButtonContext>> Buttons;
    StringProperty Message;
    StringProperty ErrorData;
    StringProperty CopyText;
    StringProperty Caption;
    IntProperty ErrorTypeId;
    /// 0 without a caption.
    IntProperty TextContentTypeId;

    /// What the support asks for.
    void OnCopy();
    /// The player wants to get rid of it without a button: where he may go on, he does.
    void TryClose();

protected:
    void Set() override;

private:
    void PerfomDialogResult(ErrorDialogResult result);
};

}
