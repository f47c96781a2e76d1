#include "base/DateTime.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "base/Exception.h"
#include "base/text/Format.h"

namespace vantrel {

namespace {

using std::chrono::year_month_day;

constexpr int64_t DaysBefore1970 = DateTime::UnixEpochTicks / TimeSpan::TicksPerDay;

year_month_day CalendarOf(DateTime time) {
    return std::chrono::sys_days(std::chrono::days(time.Ticks() / TimeSpan::TicksPerDay - DaysBefore1970));
}

year_month_day CalendarDay(int32_t year, int32_t month, int32_t day) {
    return {std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
            std::chrono::day(static_cast<unsigned>(day))};
}

int64_t DateTicks(int32_t year, int32_t month, int32_t day) {
    const auto date = CalendarDay(year, month, day);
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
    return static_cast<int32_t>(static_cast<unsigned>(
        (std::chrono::year(year) / std::chrono::month(static_cast<unsigned>(month)) / last).day()));
}


int32_t DateTime::Year() const noexcept { return static_cast<int32_t>(CalendarOf(*this).year()); }
int32_t DateTime::Month() const noexcept { return static_cast<int32_t>(unsigned(CalendarOf(*this).month())); }
int32_t DateTime::Day() const noexcept { return static_cast<int32_t>(unsigned(CalendarOf(*this).day())); }
int32_t DateTime::DayOfYear() const noexcept {
    return static_cast<int32_t>((Date().Ticks() - DateTicks(Year(), 1, 1)) / TimeSpan::TicksPerDay) + 1;
}

DateTime DateTime::AddMonths(int64_t months) const {
    const int64_t all = Year() * 12 + Month() - 1 + months;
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

/// Converts a local time to UTC. A time with an unspecified kind is treated as local time. Uses mktime(), because the
/// operating system knows the time zone and its rules for summer time.
DateTime DateTime::ToUniversalTime() const {
    if (Kind() == DateTimeKind::Utc) return *this;
    std::tm parts = {};
    parts.tm_year = Year() - 1900;
    parts.tm_mon = Month() - 1;
    parts.tm_mday = Day();
    parts.tm_hour = Hour();
    parts.tm_min = Minute();
    parts.tm_sec = Second();
    parts.tm_isdst = -1;  // mktime() finds out whether this is summer time
    const int64_t seconds = std::mktime(&parts);
    const int64_t fraction = Ticks() % TimeSpan::TicksPerSecond;  // mktime() counts only whole seconds
    const int64_t ticks = UnixEpochTicks + seconds * TimeSpan::TicksPerSecond + fraction;
    return DateTime(std::clamp(ticks, int64_t{0}, MaxTicks), DateTimeKind::Utc);
}

String DateTime::ToString() const { return vantrel::ToString(*this, {}); }

namespace {

/// Parses a text from left to right. Each function returns false if the expected part is missing.
struct Reader {
    std::string_view rest;

    bool Take(char c) {
        if (!rest.starts_with(c)) return false;
        rest.remove_prefix(1);
        return true;
    }
    /// Skips a word if the text starts with it, in upper or lower case. `upper` is the word in upper case, such as
    /// "AM".
    bool TakeWord(std::string_view upper) {
        if (rest.size() < upper.size()) return false;
        for (size_t i = 0; i < upper.size(); ++i)
            if ((rest[i] & ~0x20) != upper[i]) return false;
        rest.remove_prefix(upper.size());
        return true;
    }
    void SkipSpaces() {
        while (Take(' ')) {
        }
    }
    bool Number(int32_t& value, size_t least, size_t most) {
        size_t count = 0;
        value = 0;
        for (; count < most && count < rest.size() && rest[count] >= '0' && rest[count] <= '9'; ++count)
            value = value * 10 + (rest[count] - '0');
        rest.remove_prefix(count);
        return count >= least;
    }

    bool Date(int64_t& days) {
        int32_t year = 0, month = 0, day = 0;
        const bool isYearFirst = rest.size() > 4 && rest[4] == '-';
        const bool isRead =
            isYearFirst ? Number(year, 4, 4) && Take('-') && Number(month, 1, 2) && Take('-') && Number(day, 1, 2)
                        : Number(month, 1, 2) && Take('/') && Number(day, 1, 2) && Take('/') && Number(year, 4, 4);
        if (!isRead || year < 1 || !CalendarDay(year, month, day).ok()) return false;
        days = std::chrono::sys_days(CalendarDay(year, month, day)).time_since_epoch().count() + DaysBefore1970;
        return true;
    }
    bool Time(int64_t& ticks) {
        int32_t hour = 0, minute = 0, second = 0, fraction = 0;
        if (!Number(hour, 1, 2) || !Take(':') || !Number(minute, 2, 2)) return false;
        if (Take(':')) {
            if (!Number(second, 2, 2)) return false;
            if (Take('.')) {
                const auto size = rest.size();
                if (!Number(fraction, 1, 7)) return false;
                for (auto digits = size - rest.size(); digits < 7; ++digits) fraction *= 10;
                int32_t finer = 0;
                Number(finer, 0, 9);
            }
        }
        SkipSpaces();
        const bool am = TakeWord("AM"), pm = !am && TakeWord("PM");
        if (am || pm) {
            if (hour < 1 || hour > 12) return false;
            hour = hour % 12 + (pm ? 12 : 0);
        }
        ticks = TimeSpan(hour, minute, second).Ticks() + fraction;
        return hour < 24 && minute < 60 && second < 60;
    }
    /// Parses the offset from UTC, and changes `ticks` from the local time to UTC. Accepts "Z", "+01:00", "+0100" and
    /// "+01". If there is no offset, `ticks` and `kind` stay the same.
    bool Offset(int64_t& ticks, DateTimeKind& kind) {
        SkipSpaces();
        if (rest.empty()) return true;
        kind = DateTimeKind::Utc;
        if (Take('Z')) return true;
        const bool isBehind = Take('-');
        int32_t hours = 0, minutes = 0;
        if ((!isBehind && !Take('+')) || !Number(hours, 2, 2)) return false;
        if ((Take(':') || !rest.empty()) && !Number(minutes, 2, 2)) return false;
        const auto offset = TimeSpan(hours, minutes, 0).Ticks();
        ticks += isBehind ? offset : -offset;
        return hours <= 14 && minutes < 60;
    }
};

}

bool DateTime::TryParse(std::string_view text, DateTime& time) noexcept {
    while (text.ends_with(' ')) text.remove_suffix(1);
    Reader reader{text};
    reader.SkipSpaces();
    int64_t days = 0, ticks = 0;
    auto kind = DateTimeKind::Unspecified;
    if (!reader.Date(days)) return false;
    if (!reader.rest.empty()) {
        if (!reader.Take('T') && !reader.Take(' ')) return false;
        reader.SkipSpaces();
        if (!reader.Time(ticks) || !reader.Offset(ticks, kind) || !reader.rest.empty()) return false;
    }
    ticks += days * TimeSpan::TicksPerDay;
    if (ticks < 0 || ticks > MaxTicks) return false;
    time = DateTime(ticks, kind);
    return true;
}

DateTime DateTime::Parse(std::string_view text) {
    DateTime time;
    if (!TryParse(text, time)) throw FormatException("String was not recognized as a valid DateTime");
    return time;
}

}
