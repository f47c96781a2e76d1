#pragma once

#include <compare>
#include <cstdint>

#include "base/String.h"

namespace vantrel {

/// A duration in ticks of 100 nanoseconds.
class TimeSpan {
public:
    static constexpr bool IsPlainMemory = true;
    static constexpr int64_t TicksPerMillisecond = 10'000;
    static constexpr int64_t TicksPerSecond = 1000 * TicksPerMillisecond;
    static constexpr int64_t TicksPerMinute = 60 * TicksPerSecond;
    static constexpr int64_t TicksPerHour = 60 * TicksPerMinute;
    static constexpr int64_t TicksPerDay = 24 * TicksPerHour;

    constexpr TimeSpan() noexcept = default;
    constexpr explicit TimeSpan(int64_t ticks) noexcept : _ticks(ticks) {}
    constexpr TimeSpan(int64_t hours, int64_t minutes, int64_t seconds) noexcept
        : _ticks(hours * TicksPerHour + minutes * TicksPerMinute + seconds * TicksPerSecond) {}

    // The `From` functions round to whole milliseconds. They throw for NaN and for values that are too large.
    static TimeSpan FromDays(double days) { return FromUnits(days, 86'400'000); }
    static TimeSpan FromHours(double hours) { return FromUnits(hours, 3'600'000); }
    static TimeSpan FromMinutes(double minutes) { return FromUnits(minutes, 60'000); }
    static TimeSpan FromSeconds(double seconds) { return FromUnits(seconds, 1000); }
    static TimeSpan FromMilliseconds(double milliseconds) { return FromUnits(milliseconds, 1); }
    static constexpr TimeSpan Zero() noexcept { return TimeSpan(); }
    static constexpr TimeSpan MinValue() noexcept { return TimeSpan(INT64_MIN); }
    static constexpr TimeSpan MaxValue() noexcept { return TimeSpan(INT64_MAX); }

    constexpr int64_t Ticks() const noexcept { return _ticks; }
    // The parts that a clock shows: 90 minutes have Hours() 1 and Minutes() 30. In a negative duration, all parts are
    // negative.
    constexpr int32_t Days() const noexcept { return static_cast<int32_t>(_ticks / TicksPerDay); }
    constexpr int32_t Hours() const noexcept { return static_cast<int32_t>(_ticks / TicksPerHour % 24); }
    constexpr int32_t Minutes() const noexcept { return static_cast<int32_t>(_ticks / TicksPerMinute % 60); }
    constexpr int32_t Seconds() const noexcept { return static_cast<int32_t>(_ticks / TicksPerSecond % 60); }
    constexpr int32_t Milliseconds() const noexcept {
        return static_cast<int32_t>(_ticks / TicksPerMillisecond % 1000);
    }
    constexpr double TotalDays() const noexcept { return static_cast<double>(_ticks) / TicksPerDay; }
    constexpr double TotalHours() const noexcept { return static_cast<double>(_ticks) / TicksPerHour; }
    constexpr double TotalMinutes() const noexcept { return static_cast<double>(_ticks) / TicksPerMinute; }
    constexpr double TotalSeconds() const noexcept { return static_cast<double>(_ticks) / TicksPerSecond; }
    constexpr double TotalMilliseconds() const noexcept { return static_cast<double>(_ticks) / TicksPerMillisecond; }

    constexpr TimeSpan Duration() const { return _ticks < 0 ? -*this : *this; }
    /// Returns a text in the format "[-][d.]hh:mm:ss[.fffffff]".
    String ToString() const;

    constexpr auto operator<=>(const TimeSpan&) const noexcept = default;
    // The operators + and - throw `OverflowException` if the result doesn't fit. Otherwise a deadline of MaxValue()
    // plus some time would be in the past.
    constexpr TimeSpan operator-() const { return TimeSpan() - *this; }
    friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b) {
        int64_t ticks = 0;
        if (__builtin_add_overflow(a._ticks, b._ticks, &ticks)) ThrowOverflow();
        return TimeSpan(ticks);
    }
    friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b) {
        int64_t ticks = 0;
        if (__builtin_sub_overflow(a._ticks, b._ticks, &ticks)) ThrowOverflow();
        return TimeSpan(ticks);
    }
    constexpr TimeSpan& operator+=(TimeSpan other) { return *this = *this + other; }
    constexpr TimeSpan& operator-=(TimeSpan other) { return *this = *this - other; }

private:
    static TimeSpan FromUnits(double value, double milliseconds);
    [[noreturn]] static void ThrowOverflow();

    int64_t _ticks = 0;
};

}
