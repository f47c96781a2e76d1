#pragma once

#include <optional>

#include "base/DateTime.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The time left until something.
class CountdownTimerContext : public RefreshableContext {
    VANTREL_OBJECT(CountdownTimerContext)
public:
    /// It runs.
    BoolProperty IsEnabled;
    /// "" when it doesn't.
    StringProperty Time;

    /// Without a time it is off. The callback comes once, when the time is over.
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
