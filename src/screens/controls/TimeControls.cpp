#include "screens/controls/TimeControls.h"

#include "base/Register.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(CountdownTimerContext, RefreshableContext, FIELD(IsEnabled), FIELD(Time))

void SetTimeTexts(StringProperty& withColons, StringProperty& withUnits, std::optional<TimeSpan> time,
                  DateFormatModes mode) {
    withColons.Set(time ? FormatHelper::GetDateTimeString(*time, mode, {.Colons = true}) : String(""));
    withUnits.Set(time ? FormatHelper::GetDateTimeString(*time, mode) : String(""));
}

void CountdownTimerContext::Set(std::optional<DateTime> targetTime, DateFormatModes mode,
                                const FormatHelper::TimeOptions& options, Action<> onExpire) {
    _target = targetTime;
    _mode = mode;
    _options = options;
    _onExpire = std::move(onExpire);
    MarkAsDirtyAndResubscribe();
}

void CountdownTimerContext::Subscribe(const UserReadGuard& user) {
    if (_target) Subscriber.EnableOnNormalized(user);
}

void CountdownTimerContext::Refresh(const UserReadGuard& user) {
    const auto remainingTime = _target ? *_target - user.Normalization().Time() : TimeSpan();
    IsEnabled.Set(_target && remainingTime >= TimeSpan());
    Time.Set(IsEnabled ? FormatHelper::GetDateTimeString(remainingTime, _mode, _options) : String(""));
}

/// Updates the remaining time. When the time is over, stops the updates and calls the callback.
void CountdownTimerContext::RefreshOnNormalized(const UserReadGuard& user) {
    Refresh(user);
    if (IsEnabled) return;
    _target = std::nullopt;
    Subscriber.DisableOnNormalized();
    // The callback must be called only once, so clear `_onExpire`. Do this before the call, because the call can start
    // the timer again with a new callback.
    const auto onExpire = _onExpire;
    _onExpire = nullptr;
    onExpire.SafeInvoke();
}

}
