#include "base/DateTime.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>

#include "base/Exception.h"

namespace vantrel {

namespace {

using std::chrono::year_month_day;

constexpr int64_t DaysBefore1970 = DateTime::UnixEpochTicks / TimeSpan::TicksPerDay;

year_month_day CalendarOf(DateTime time) {
    return std::chrono::sys_days(std::chrono::days(time.Ticks() / TimeSpan::TicksPerDay - DaysBefore1970));
}

int64_t DateTicks(int32_t year, int32_t month, int32_t day) {
    const year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                              std::chrono::day(static_cast<unsigned>(day))};
    if (year < 1 || year > 9999 || !date.ok())
        throw ArgumentOutOfRangeException("Year, Month, and Day parameters describe an un-representable DateTime");
    return (std::chrono::sys_days(date).time_since_epoch().count() + DaysBefore1970) * TimeSpan::TicksPerDay;
}

int64_t ClockTicks(int32_t hour, int32_t minute, int32_t second, int32_t millisecond) {
    const auto within = [](int32_t value, int32_t count) { return value >= 0 && value < count; };
    if (!within(hour, 24) || !within(minute, 60) || !within(second, 60) || !within(millisecond, 1000))
        throw ArgumentOutOfRangeException("Hour, Minute, and Second parameters describe an un-representable DateTime");
    return TimeSpan(hour, minute, second).Ticks() + millisecond * TimeSpan::TicksPerMillisecond;
}

}

DateTime::DateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute, int32_t second,
                   int32_t millisecond, DateTimeKind kind)
    : DateTime(DateTicks(year, month, day) + ClockTicks(hour, minute, second, millisecond), kind) {}

void DateTime::ThrowOutOfRange() {
    throw ArgumentOutOfRangeException("The added or subtracted value results in an un-representable DateTime");
}

int32_t DateTime::DaysInMonth(int32_t year, int32_t month) {
    if (month < 1 || month > 12) throw ArgumentOutOfRangeException("month");
    using namespace std::chrono;
    return static_cast<int32_t>(
        static_cast<unsigned>((std::chrono::year(year) / std::chrono::month(static_cast<unsigned>(month)) / last).day()));
}

bool DateTime::IsLeapYear(int32_t year) { return std::chrono::year(year).is_leap(); }

int32_t DateTime::Year() const noexcept { return static_cast<int32_t>(CalendarOf(*this).year()); }
int32_t DateTime::Month() const noexcept { return static_cast<int32_t>(unsigned(CalendarOf(*this).month())); }
int32_t DateTime::Day() const noexcept { return static_cast<int32_t>(unsigned(CalendarOf(*this).day())); }
int32_t DateTime::DayOfYear() const noexcept {
    return static_cast<int32_t>((Date().Ticks() - DateTicks(Year(), 1, 1)) / TimeSpan::TicksPerDay) + 1;
}

DateTime DateTime::AddMonths(int32_t months) const {
    const int64_t all = int64_t{Year()} * 12 + Month() - 1 + months;
    if (all < 12 || all >= 120'000) ThrowOutOfRange();
    const auto year = static_cast<int32_t>(all / 12), month = static_cast<int32_t>(all % 12) + 1;
    return DateTime(DateTicks(year, month, std::min(Day(), DaysInMonth(year, month))) + TimeOfDay().Ticks(), Kind());
}

DateTime DateTime::ToLocalTime() const {
    if (Kind() == DateTimeKind::Local) return *this;
    const std::time_t seconds = (Ticks() - UnixEpochTicks) / TimeSpan::TicksPerSecond;
    std::tm parts;
    if (!localtime_r(&seconds, &parts)) ThrowOutOfRange();
    const int64_t ticks = Ticks() + parts.tm_gmtoff * TimeSpan::TicksPerSecond;
    return DateTime(std::clamp(ticks, int64_t{0}, MaxTicks), DateTimeKind::Local);
}

DateTime DateTime::ToUniversalTime() const {
    if (Kind() == DateTimeKind::Utc) return *this;
    std::tm parts = {};
    parts.tm_year = Year() - 1900;
    parts.tm_mon = Month() - 1;
    parts.tm_mday = Day();
    parts.tm_hour = Hour();
    parts.tm_min = Minute();
    parts.tm_sec = Second();
    parts.tm_isdst = -1;
    const int64_t seconds = std::mktime(&parts);
    const int64_t ticks = UnixEpochTicks + seconds * TimeSpan::TicksPerSecond + Ticks() % TimeSpan::TicksPerSecond;
    return DateTime(std::clamp(ticks, int64_t{0}, MaxTicks), DateTimeKind::Utc);
}

String DateTime::ToString() const {
    char text[40];
    std::snprintf(text, sizeof text, "%02d/%02d/%04d %02d:%02d:%02d", Month(), Day(), Year(), Hour(), Minute(),
                  Second());
    return text;
}

}
