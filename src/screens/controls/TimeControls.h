#pragma once

#include <optional>

#include "base/DateTime.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Sets `withColons` to a text like "1 : 56", and `withUnits` to a text like "1m 56s". Sets both to "" if `time` is
/// null. The templates show only the text with units.
void SetTimeTexts(StringProperty& withColons, StringProperty& withUnits, std::optional<TimeSpan> time,
                  DateFormatModes mode);

/// A countdown to a point in time.
class CountdownTimerContext : public RefreshableContext {
    VANTREL_OBJECT(CountdownTimerContext)
public:
    /// True while the countdown runs.
    BoolProperty IsEnabled;
    /// The remaining time, or "" if the countdown doesn't run.
    StringProperty Time;

    /// Starts a countdown, or stops it if `targetTime` is null. `onExpire` is called once when the time has run out.
    void Set(std::optional<DateTime> targetTime, DateFormatModes mode = DateFormatModes::Full,
             const FormatHelper::TimeOptions& options = {}, Action<> onExpire = nullptr);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    std::optional<DateTime> _target;
    DateFormatModes _mode = DateFormatModes::Full;
    FormatHelper::TimeOptions _options;
    Action<> _onExpire;
};

}
