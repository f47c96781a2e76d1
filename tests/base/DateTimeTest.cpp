/*
 * Checks calendar arithmetic, time zone conversion and parsing of DateTime and TimeSpan, mostly at
 * the edges of their ranges. The time zone test replaces the TZ variable of the whole process and
 * puts it back at its end. The parsing test runs one table of accepted texts and one list of
 * refused ones.
 */
#include <cstdlib>

#include "base/DateTime.h"
#include "base/Exception.h"

namespace vantrel {
namespace {

TEST(DateTime, CalendarAndWireForm) {
    const DateTime time(2024, 2, 29, 23, 59, 58, 7, DateTimeKind::Utc);
    EXPECT_EQ(time.Year(), 2024);
    // January has 31 days, so 29 February is day 31 + 29 = 60.
    EXPECT_EQ(time.DayOfYear(), 60);
    EXPECT_EQ(time.DayOfWeek(), DayOfWeek::Thursday);
    // 2025 has no 29 February, so the day is cut back to the 28th.
    EXPECT_EQ(time.AddYears(1).ToString(), "02/28/2025 23:59:58");
    EXPECT_EQ(time.ToUnixMilliseconds(), 1709251198007);
    EXPECT_EQ(DateTime::FromUnixMilliseconds(1709251198007), time);
    EXPECT_EQ(DateTime(1969, 12, 31, 23, 59, 59).ToUnixMilliseconds(), -1000);
    // 1.0006 seconds are 1000.6 milliseconds, which are rounded to 1001.
    EXPECT_EQ(time.AddSeconds(1.0006) - time, TimeSpan::FromMilliseconds(1001));
    EXPECT_THROW(DateTime::MaxValue().AddDays(1), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime(2023, 2, 29), ArgumentOutOfRangeException);
    // 93784.5 seconds are 86400 + 7200 + 180 + 4.5, hence one day, 02:03:04.5. The sign stands
    // once in front.
    EXPECT_EQ(TimeSpan::FromSeconds(-93784.5).ToString(), "-1.02:03:04.5000000");
    EXPECT_FALSE(DateTime().IsSet());
}

TEST(DateTime, LeavesTheCalendarWithAnException) {
    EXPECT_THROW(DateTime(2023, 1, 1).AddYears(400'000'000), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime(2023, 1, 1) + TimeSpan::MaxValue(), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime(2023, 1, 1) - TimeSpan::MinValue(), ArgumentOutOfRangeException);
    // In ticks, this number would overflow and give a date in the year 1.
    EXPECT_THROW(DateTime::FromUnixMilliseconds(-1'844'674'407'370'955), ArgumentOutOfRangeException);
    EXPECT_EQ(DateTime::FromUnixMilliseconds(-62'135'596'800'000), DateTime());
    EXPECT_THROW(TimeSpan::MaxValue() + TimeSpan(1), OverflowException);
    // The smallest value has no positive counterpart, because the negative range reaches one tick
    // further.
    EXPECT_THROW(-TimeSpan::MinValue(), OverflowException);
    EXPECT_EQ(TimeSpan::MinValue().ToString(), "-10675199.02:48:05.4775808");
}

TEST(DateTime, FollowsTheDevicesTimeZone) {
    const char* before = std::getenv("TZ");
    // The text is copied because setenv may invalidate the pointer that getenv returned.
    const std::string old = before ? before : "";
    // The rule means one hour ahead of UTC in winter and two in summer, from the last Sunday of
    // March to the last Sunday of October.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    const DateTime summer(2023, 7, 1, 22, 30, 0, 5, DateTimeKind::Utc), winter(2023, 1, 1, 12);
    EXPECT_EQ(summer.ToLocalTime(), DateTime(2023, 7, 2, 0, 30, 0, 5));
    EXPECT_EQ(summer.ToLocalTime().ToUniversalTime(), summer);
    // An unspecified kind is read as local time here, giving 11:00, but as UTC by ToLocalTime
    // below, giving 13:00.
    EXPECT_EQ(winter.ToUniversalTime(), DateTime(2023, 1, 1, 11));
    EXPECT_EQ(winter.ToLocalTime(), DateTime(2023, 1, 1, 13));
    // An hour earlier would lie before the first date, so the result stays at the start of the
    // calendar.
    EXPECT_EQ(DateTime().ToUniversalTime(), DateTime());
    before ? setenv("TZ", old.c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST(DateTime, ReadsTexts) {
    const DateTime time(2023, 3, 5, 15, 4, 9);
    const struct {
        const char* text;
        DateTime time;
        DateTimeKind kind = DateTimeKind::Unspecified;
    } cases[] = {
        {"03/05/2023 15:04:09", time},
        {"3/5/2023 3:04:09 pm", time},
        {"3/5/2023 12:04 AM", DateTime(2023, 3, 5, 0, 4)},
        {" 03/05/2023 ", time.Date()},
        {"2023-03-05", time.Date()},
        {"2023-03-05T15:04:09", time},
        {"2023-03-05 15:04:09.25", time.AddMilliseconds(250)},
        {"2023-03-05T15:04:09.123456789", time + TimeSpan(1'234'567)},
        {"2023-03-05T15:04:09Z", time, DateTimeKind::Utc},
        {"2023-03-05T17:04:09+0200", time, DateTimeKind::Utc},
        {"2023-03-05T09:34:09-05:30", time, DateTimeKind::Utc},
    };
    // Texts with an offset are converted to UTC: 17:04:09+0200 becomes 15:04:09. Of nine fraction
    // digits, seven are kept, as one tick is 100 nanoseconds.
    for (const auto& c : cases) {
        DateTime read;
        ASSERT_TRUE(DateTime::TryParse(c.text, read)) << c.text;
        EXPECT_EQ(read, c.time) << c.text;
        EXPECT_EQ(read.Kind(), c.kind) << c.text;
    }
    for (const char* text :
         {"", "yesterday", "13/01/2023", "02/29/2023", "2023-02-30", "0000-01-01", "2023-03-05T24:00:00",
          "2023-03-05T15", "2023-03-05T15:04:09+", "2023-03-05T15:04:09+2", "2023-03-05x", "3/5/23",
          "3/5/2023 13:04 PM", "2023-03-05T15:04:09.", "0001-01-01T00:00:00+01:00"}) {
        // A failed read must leave the caller's value as it was.
        DateTime untouched = time;
        EXPECT_FALSE(DateTime::TryParse(text, untouched)) << text;
        EXPECT_EQ(untouched, time);
    }
    EXPECT_THROW(DateTime::Parse("soon"), FormatException);
}

}
}
