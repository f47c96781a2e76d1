#pragma once

#include <condition_variable>
#include <mutex>

#include "base/DateTime.h"
#include "base/Ref.h"

namespace vantrel {

/// What a clock calls once its time has come.
class IAlarm : public Interface {
public:
    virtual void Ring() = 0;
};

/// The machine's time. All that waits or comes due goes by it, so that a test's clock moves everything at once.
class IClock : public Interface {
public:
    virtual DateTime UtcNow() const = 0;
    /// Time since some start, which never runs back.
    virtual TimeSpan Elapsed() const = 0;

    /// Gives up `lock` until `changed` is notified, or `Elapsed` has reached `until`, or earlier: ask again what you
    /// wait for.
    virtual void Wait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, TimeSpan until) = 0;
    /// Rings once when `Elapsed` reaches `at`, on a pool thread. Replaces the alarm's earlier time.
    virtual void SetAlarm(const Ref<IAlarm>& alarm, TimeSpan at) = 0;
    virtual void CancelAlarm(const Ref<IAlarm>& alarm) = 0;

    /// By the device's time zone.
    DateTime Now() const { return UtcNow().ToLocalTime(); }
    /// Milliseconds, wrapping around: use differences only.
    int32_t TickCount() const { return static_cast<int32_t>(Elapsed().Ticks() / TimeSpan::TicksPerMillisecond); }
};

}
