/*
 * Checks how values turn into text. Format fills numbered places in a pattern, and ToString writes
 * one number, date or span by a format of its own. The first tests cover the syntax of a place:
 * word forms, optional text, padding and what is refused. The later ones run tables of a value, a
 * format and the exact text expected, so a change in rounding, separators or signs shows up as a
 * failing row.
 */
#include <gtest/gtest.h>

#include <limits>

#include "base/Exception.h"
#include "base/Guid.h"
#include "base/Value.h"
#include "base/text/Format.h"

namespace vantrel {
namespace {

VANTREL_ENUM(Weapon, int32_t, None = 0, Gun = 1)

TEST(Format, HasTheFormOfAWordThatGoesWithANumber) {
    // The same argument fills two places: the first prints the count, the second picks a word by
    // it. The result is copied into a std::string because the view would outlive the temporary it
    // points into.
    const auto members = [](const auto& count) { return std::string(Format("{0} {0:member|members}", count).View()); };
    EXPECT_EQ(members(1), "1 member");
    EXPECT_EQ(members(0), "0 members");
    // With two forms only the count 1 takes the first one, while with the three forms below 21
    // takes the first form just as 1 does.
    EXPECT_EQ(members(21), "21 members");
    EXPECT_EQ(members("1"), "1 member") << "Templates pass numbers as text";
    EXPECT_EQ(members("1,001"), "1,001 members");
    std::string days;
    // Three forms follow the Russian rule: 1 and 21 take the first, 2 and 24 the second, 5 and 30
    // the third. 11 and 12 take the third too, despite their last digits.
    for (const int count : {1, 2, 5, 11, 12, 21, 24, 30}) days += Format(" {0:день|дня|дней}", count).View();
    EXPECT_EQ(days, " день дня дней дней дней день дня дней");
}

TEST(Format, LeavesOutWhatGoesWithAnEmptyText) {
    // The star is where the value goes. The brackets and the space around it belong to the value,
    // so they vanish together with an empty text and leave no stray blank.
    EXPECT_EQ(Format("{0:[*] }{1}", "NW", "Northern Watch"), "[NW] Northern Watch");
    EXPECT_EQ(Format("{0:[*] }{1}", String(), "Northern Watch"), "Northern Watch");
}

TEST(Format, FillsPlacesWithAnyValue) {
    EXPECT_EQ(Format("Frame cutter. Completed: '{0}', left: '{1}'.", 3, 5u),
              "Frame cutter. Completed: '3', left: '5'.");
    EXPECT_EQ(Format("{1}{0}{1}", "a", String("b")), "bab");
    // Doubled braces are literal ones, so "{{{0}}}" is read as "{{", "{0}" and "}}" and gives
    // "{x}".
    EXPECT_EQ(Format("{{{0}}} }}{{", std::string("x")), "{x} }{");
    const char* absent = nullptr;
    // Null pointers, a null text, a null reference and an empty optional write nothing instead of
    // failing.
    EXPECT_EQ(Format("<{0}{1}{2}{3}{4}>", nullptr, String(), absent, Ref<Object>(), std::optional<int>()), "<>");
    // An enum value without a name, such as 9, is written as its number.
    EXPECT_EQ(Format("{0} {1} {2} {3} {4}", true, 'c', u'ж', Weapon::Gun, Weapon(9)), "True c ж Gun 9");
    // As a double the first value is slightly above 30, so the default form must round off the
    // last digits to print "30".
    EXPECT_EQ(Format("{0} {1} {2}", (1 - 0.7) * 100, 0.1f, std::optional<int64_t>(INT64_MIN)),
              "30 0.1 -9223372036854775808");
    // 25 hours roll over into one day and one hour, which gives "1.01:00:01".
    EXPECT_EQ(Format("{0} {1}", DateTime(2024, 2, 29, 7, 5), TimeSpan(25, 0, 1)), "02/29/2024 07:05:00 1.01:00:01");
    EXPECT_EQ(Format("{0}", Guid()), "00000000-0000-0000-0000-000000000000");
    EXPECT_EQ(Format("{0}", New<Object>()), New<Object>()->ToString());
    const std::string text(5000, 'x');
    EXPECT_EQ(Format("{0}{0}", text), text + text);
}

TEST(Format, TakesValuesOfUnknownType) {
    // A Value picks the rules by the type it holds. The int8_t is written as a number and not as a
    // character, and -1 as an int16_t gives four hex digits.
    EXPECT_EQ(Format("{0:N1} {1:00} {2} {3:D} {4:HH} {5}{6} {7:X}", Value::Of(1234.5), Value::Of(int8_t{7}),
                     Value::Of(Weapon::Gun), Value::Of(Weapon::Gun), Value::Of(DateTime(2023, 1, 1, 5)), Value::Of("a"),
                     Value(), Value::Of(int16_t{-1})),
              "1,234.5 07 Gun 1 05 a FFFF");
}

TEST(Format, PadsToAWidth) {
    // A positive width pads on the left and a negative one on the right, and a longer text isn't
    // cut. The format is applied before the padding: 5 becomes "05" and then "05 ".
    EXPECT_EQ(Format("[{0,6}][{0,-6}][{0,2}][{1 , -3 :00}]", 1234, 5), "[  1234][1234  ][1234][05 ]");
    // The width counts characters and not bytes: these two letters take four bytes but still get
    // two spaces.
    EXPECT_EQ(Format("[{0,4}]", "жю"), "[  жю]");
}

TEST(Format, RefusesABadFormat) {
    // Besides broken braces, this covers an index without an argument, numbers too large to read
    // and unknown formats. A space before the index is refused, although spaces after it are
    // accepted.
    for (const char* format :
         {"{",    "}",     "{0",     "{0:",  "{0:00", "{}",      "{a}",           "{ 0}",
          "{-1}", "{0,}",  "{0,a}",  "{0,5", "{1}",   "{0:{0}}", "{99999999999}", "{0,99999999999}",
          "a}b",  "{0:Q}", "{0:C2x", "{0}}"})
        EXPECT_THROW(Format(format, 1), FormatException) << format;
    EXPECT_THROW(Format("{0}"), FormatException);
    EXPECT_EQ(Format(""), "");
}

TEST(Format, WritesNumbersByFormat) {
    // Halves round away from zero by the decimal digits, so 1.005 gives "1.01" although the double
    // is slightly less. A 0 in a format forces a digit, while # leaves out a zero that isn't
    // needed: 0.05 by "#.##" is ".05". A comma right before the point divides by a thousand, which
    // turns 1234567 into "1234.6".
    const struct {
        double value;
        const char* format;
        // Sections split by semicolons serve positive, negative and zero values. The rounded value
        // decides on zero, so 0.2 gives "none". An empty second section falls back to the first
        // with a minus sign.
        const char* text;
    } cases[] = {
        {5, "00", "05"},
        {123, "00", "123"},
        {-5, "00", "-05"},
        {0, "00", "00"},
        {1.25, "#.#", "1.3"},
        {0, "#.#", ""},
        {0.04, "#.#", ""},
        {-0.04, "0.#", "0"},
        {0.5, ".#", ".5"},
        {12, ".#", "12"},
        {2.5, "0.0", "2.5"},
        {2, "0.0", "2.0"},
        {1.005, "0.##", "1.01"},
        {0.05, "#.##", ".05"},
        {9.96, "0.0", "10.0"},
        {1234567.891, "N0", "1,234,568"},
        {-1234.5, "N2", "-1,234.50"},
        {999, "N0", "999"},
        {0.2, "N0", "0"},
        {1234567, "#,##0", "1,234,567"},
        {12, "#,##0", "12"},
        {1234567, "0,.0", "1234.6"},
        {1e6, "#,#", "1,000,000"},
        {1e20, "0", "100000000000000000000"},
        {2.345, "F2", "2.35"},
        {2, "f1", "2.0"},
        {-0.001, "F2", "0.00"},
        {0.256, "0.#%", "25.6%"},
        {0.5, "P0", "50 %"},
        {5, "0;(0);none", "5"},
        {-5, "0;(0);none", "(5)"},
        {0, "0;(0);none", "none"},
        {0.2, "0;(0);none", "none"},
        {-0.2, "0;(0)", "0"},
        {-5, "0;;none", "-5"},
        {42, "'#'0\" pcs\"\\0", "#42 pcs0"},
        {5551234, "000-0000", "555-1234"},
        {1.5, "x0.0y", "x1.5y"},
        {1e-7, "", "1E-07"},
        {123456, "G3", "1.23E+05"},
    };
    for (const auto& c : cases) EXPECT_EQ(ToString(c.value, c.format), c.text) << c.value << " by " << c.format;
    // This number is 2^53 + 1, which a double can't hold, so a detour through double would change
    // the last digit.
    EXPECT_EQ(Format("{0:N0} {0:D12} {0:G}", int64_t{9007199254740993}),
              "9,007,199,254,740,993 9007199254740993 9007199254740993");
    // Negative hex numbers use the width of their type, eight digits for an int. The precision of
    // D counts digits without the sign, hence "-007".
    EXPECT_EQ(Format("{0:x2} {1:X} {2:X4} {3:D3}", 10, -1, int64_t{255}, -7), "0a FFFFFFFF 00FF -007");
    EXPECT_EQ(Format("{0:00.0} {0:F1}", 0.05f), "00.1 0.1");
    EXPECT_EQ(ToString(std::numeric_limits<double>::quiet_NaN(), "0.0"), "NaN");
    // D is for integers, and exponents in custom formats aren't supported, so both are refused
    // rather than written approximately.
    EXPECT_THROW(ToString(1.5, "D2"), FormatException);
    EXPECT_THROW(ToString(1.5, "0.0E+0"), FormatException);
}

TEST(Format, WritesDatesByFormat) {
    // The afternoon hour tells h from H, and the 70 milliseconds tell fff, which gives "070", from
    // FFF, which drops the last zero. A single letter is a standard format, so "%d" is needed to
    // get just the day.
    const DateTime time(2023, 3, 5, 15, 4, 9, 70, DateTimeKind::Utc);
    const struct {
        const char* format;
        const char* text;
    } cases[] = {
        {"dd.MM.yyyy HH:mm:ss", "05.03.2023 15:04:09"},
        {"d/M/yy h:m:s t tt", "5/3/23 3:4:9 P PM"},
        {"dddd, d MMMM; ddd MMM", "Sunday, 5 March; Sun Mar"},
        {"%d", "5"},
        {"HH'h'\\m\"s\"", "15hms"},
        {"ss.fff", "09.070"},
        {"ss.FFF", "09.07"},
        {"d", "03/05/2023"},
        {"T", "15:04:09"},
        {"g", "03/05/2023 15:04"},
        {"s", "2023-03-05T15:04:09"},
        {"u", "2023-03-05 15:04:09Z"},
        {"R", "Sun, 05 Mar 2023 15:04:09 GMT"},
        {"O", "2023-03-05T15:04:09.0700000Z"},
        {"zzz", "+00:00"},
    };
    for (const auto& c : cases) EXPECT_EQ(ToString(time, c.format), c.text) << c.format;
    EXPECT_EQ(ToString(DateTime(2023, 1, 1), "h tt"), "12 AM");
    // Refused are an unknown single letter, a lone percent sign, an open quote, more than seven
    // fraction digits and a backslash with nothing after it.
    for (const char* format : {"x", "%", "'open", "ffffffff", "yy\\"})
        EXPECT_THROW(ToString(time, format), FormatException) << format;

    // 26 hours are one day and two hours, and hh shows just the two.
    const TimeSpan span(26, 3, 4);
    EXPECT_EQ(ToString(span, "hh\\:mm\\:ss"), "02:03:04");
    // Custom span formats write no sign, unlike those of numbers.
    EXPECT_EQ(ToString(-span, "d' days 'h"), "1 days 2");
    EXPECT_EQ(ToString(span, "c"), "1.02:03:04");
    // A span format takes a colon only when it is escaped or quoted, while a date format takes it
    // as it is.
    EXPECT_THROW(ToString(span, "hh:mm"), FormatException);
}

}
}
