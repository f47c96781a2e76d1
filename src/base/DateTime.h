#pragma once

#include <compare>
#include <cstdint>

#include "base/TimeSpan.h"

namespace vantrel {

enum class DateTimeKind : uint8_t { Unspecified, Utc, Local };
enum class DayOfWeek : int32_t { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

/// A date and time. It counts ticks of 100 nanoseconds since the start of the year 1. The default value 0 means that no
/// time is set. Comparisons ignore the kind (`Utc`, `Local` or `Unspecified`).
class DateTime {
public:
    static constexpr bool IsPlainMemory = true;
    static constexpr int64_t MaxTicks = 3'155'378'975'999'999'999;
    static constexpr int64_t UnixEpochTicks = 621'355'968'000'000'000;

    constexpr DateTime() noexcept = default;
    /// Throws if the time isn't in the years 1 to 9999.
    explicit constexpr DateTime(int64_t ticks, DateTimeKind kind = DateTimeKind::Unspecified)
        : _data(static_cast<uint64_t>(Checked(ticks)) | static_cast<uint64_t>(kind) << KindShift) {}
    DateTime(int32_t year, int32_t month, int32_t day, int32_t hour = 0, int32_t minute = 0, int32_t second = 0,
             int32_t millisecond = 0, DateTimeKind kind = DateTimeKind::Unspecified);

    static constexpr DateTime MinValue() noexcept { return DateTime(); }
    static constexpr DateTime MaxValue() noexcept { return DateTime(MaxTicks); }
    static int32_t DaysInMonth(int32_t year, int32_t month);

    constexpr int64_t Ticks() const noexcept { return static_cast<int64_t>(_data & TicksMask); }
    constexpr DateTimeKind Kind() const noexcept { return static_cast<DateTimeKind>(_data >> KindShift); }
    constexpr DateTime WithKind(DateTimeKind kind) const noexcept { return DateTime(Ticks(), kind); }
    constexpr bool IsSet() const noexcept { return Ticks() != 0; }

    int32_t Year() const noexcept;
    int32_t Month() const noexcept;
    int32_t Day() const noexcept;
    int32_t DayOfYear() const noexcept;
    constexpr vantrel::DayOfWeek DayOfWeek() const noexcept {
        return static_cast<vantrel::DayOfWeek>((Ticks() / TimeSpan::TicksPerDay + 1) % 7);
    }
    constexpr DateTime Date() const noexcept { return DateTime(Ticks() - Ticks() % TimeSpan::TicksPerDay, Kind()); }
    constexpr TimeSpan TimeOfDay() const noexcept { return TimeSpan(Ticks() % TimeSpan::TicksPerDay); }
    constexpr int32_t Hour() const noexcept { return TimeOfDay().Hours(); }
    constexpr int32_t Minute() const noexcept { return TimeOfDay().Minutes(); }
    constexpr int32_t Second() const noexcept { return TimeOfDay().Seconds(); }
    constexpr int32_t Millisecond() const noexcept { return TimeOfDay().Milliseconds(); }

    // The added time is rounded to whole milliseconds. The functions throw if the result isn't in the years 1 to 9999.
    DateTime AddDays(double days) const { return *this + TimeSpan::FromDays(days); }
    DateTime AddHours(double hours) const { return *this + TimeSpan::FromHours(hours); }
    DateTime AddMinutes(double minutes) const { return *this + TimeSpan::FromMinutes(minutes); }
    DateTime AddSeconds(double seconds) const { return *this + TimeSpan::FromSeconds(seconds); }
    DateTime AddMilliseconds(double milliseconds) const { return *this + TimeSpan::FromMilliseconds(milliseconds); }
    DateTime AddMonths(int64_t months) const;
    DateTime AddYears(int32_t years) const { return AddMonths(int64_t{years} * 12); }

    // Conversions between the device's time zone and UTC. If the kind is unspecified, ToLocalTime() treats the time as
    // UTC, and ToUniversalTime() treats it as local time.
    DateTime ToLocalTime() const;
    DateTime ToUniversalTime() const;

    /// Returns the whole milliseconds since 1970. JSON stores times in this form. A local time isn't converted to UTC
    /// first.
    constexpr int64_t ToUnixMilliseconds() const noexcept {
        return (Ticks() - UnixEpochTicks) / TimeSpan::TicksPerMillisecond;
    }
    static constexpr DateTime FromUnixMilliseconds(int64_t milliseconds,
                                                   DateTimeKind kind = DateTimeKind::Unspecified) {
        // A larger number would overflow in the multiplication below.
        constexpr int64_t Most = MaxTicks / TimeSpan::TicksPerMillisecond;
        if (milliseconds > Most || milliseconds < -Most) ThrowOutOfRange();
        return DateTime(UnixEpochTicks + milliseconds * TimeSpan::TicksPerMillisecond, kind);
    }
    /// Returns a text in the format "MM/dd/yyyy HH:mm:ss".
    String ToString() const;
    /// Parses texts such as "01/31/2023 15:04:05", "1/31/2023 3:04 PM" and "2023-01-31T15:04:05.25+01:00". The time may
    /// be missing. The result is in UTC if the text has an offset or "Z". Otherwise its kind is unspecified.
    static bool TryParse(std::string_view text, DateTime& time) noexcept;
    /// Like TryParse(), but throws `FormatException` if the text is invalid.
    static DateTime Parse(std::string_view text);

    friend constexpr bool operator==(DateTime a, DateTime b) noexcept { return a.Ticks() == b.Ticks(); }
    friend constexpr std::strong_ordering operator<=>(DateTime a, DateTime b) noexcept {
        return a.Ticks() <=> b.Ticks();
    }
    friend constexpr TimeSpan operator-(DateTime a, DateTime b) noexcept { return TimeSpan(a.Ticks() - b.Ticks()); }
    friend constexpr DateTime operator+(DateTime a, TimeSpan b) { return DateTime(a.Ticks() + b.Ticks(), a.Kind()); }
    friend constexpr DateTime operator-(DateTime a, TimeSpan b) { return DateTime(a.Ticks() - b.Ticks(), a.Kind()); }
    DateTime& operator+=(TimeSpan span) { return *this = *this + span; }
    DateTime& operator-=(TimeSpan span) { return *this = *this - span; }

private:
    static constexpr int KindShift = 62;
    static constexpr uint64_t TicksMask = (uint64_t{1} << KindShift) - 1;

    [[noreturn]] static void ThrowOutOfRange();
    static constexpr int64_t Checked(int64_t ticks) {
        if (ticks < 0 || ticks > MaxTicks) ThrowOutOfRange();
        return ticks;
    }

    uint64_t _data = 0;
};

}

template <>
struct std::hash<vantrel::DateTime> {
    size_t operator()(vantrel::DateTime time) const noexcept { return static_cast<size_t>(time.Ticks()); }
};
template <>
struct std::hash<vantrel::TimeSpan> {
    size_t operator()(vantrel::TimeSpan span) const noexcept { return static_cast<size_t>(span.Ticks()); }
};
