#pragma once

#include <condition_variable>
#include <mutex>

#include "base/DateTime.h"
#include "base/Ref.h"

namespace vantrel {

/// An object that a clock calls at a certain time.
class IAlarm : public Interface {
public:
    virtual void Ring() = 0;
};

/// The clock of the machine. All waiting and all timers use it, so a test can replace it and control the time.
class IClock : public Interface {
public:
    virtual DateTime UtcNow() const = 0;
    /// The time since an unspecified start. It never decreases.
    virtual TimeSpan Elapsed() const = 0;

    /// Unlocks `lock` and waits until `changed` is notified or Elapsed() reaches `until`. It may return earlier, so the
    /// caller must check its condition again.
    virtual void Wait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, TimeSpan until) = 0;
    /// Calls the alarm once on a pool thread, when Elapsed() reaches `at`. If the alarm was already set, its time is
    /// changed.
    virtual void SetAlarm(const Ref<IAlarm>& alarm, TimeSpan at) = 0;
    virtual void CancelAlarm(const Ref<IAlarm>& alarm) = 0;

    /// The current time in the device's time zone.
    DateTime Now() const { return UtcNow().ToLocalTime(); }
    /// Milliseconds since an unspecified start. The number wraps around, so use only differences.
    int32_t TickCount() const { return static_cast<int32_t>(Elapsed().Ticks() / TimeSpan::TicksPerMillisecond); }
};

}
