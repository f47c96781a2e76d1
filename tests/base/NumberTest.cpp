/*
 * Tests rounding, clamped conversion, division, and writing and reading of numbers, and also
 * covers Optional and Guid. Number texts come in two forms: a short one for display and a longer
 * one that must read back as the same value. Bad input is reported by exceptions from the Parse
 * functions and by a false result from TryParse.
 */
#include "base/Number.h"

#include "base/Exception.h"
#include "base/Guid.h"
#include "base/Optional.h"

namespace vantrel {
namespace {

TEST(Number, Rounding) {
    // The double nearest to 1.15 lies slightly below it, yet it is treated as a decimal tie and
    // goes to the even digit 2.
    EXPECT_EQ(RoundHalfToEven(1.15, 1), 1.2);
    EXPECT_EQ(RoundHalfToEven(2.5), 2);
    EXPECT_EQ(RoundHalfAwayFromZero(2.5), 3);
    EXPECT_EQ(RoundHalfAwayFromZero(-2.675, 2), -2.68);
    EXPECT_EQ(RoundHalfToEven(1e300, 3), 1e300);
    // -0.125 lies midway between -0.12 and -0.13, and the even last digit wins.
    EXPECT_EQ(RoundHalfToEven(-0.125, 2), -0.12);
    EXPECT_EQ(RoundHalfToEven(1250 / 1000.0, 1), 1.2);
    EXPECT_EQ(RoundHalfToEven(1.2499999, 1), 1.2);
}

TEST(Number, WholeNumbersNeverLeaveTheirRange) {
    // Values out of range are clamped to the nearest limit, NaN becomes 0, and fractions are cut
    // towards zero.
    EXPECT_EQ(ToInt32(1e300), INT32_MAX);
    EXPECT_EQ(ToInt32(-1e300), INT32_MIN);
    EXPECT_EQ(ToInt64(1e300), INT64_MAX);
    EXPECT_EQ(ToInt64(std::nan("")), 0);
    EXPECT_EQ(ToInt32(-2.9), -2);
    // The true quotient 2147483648 does not fit, and the plain C++ division would be undefined.
    // The result wraps around to the dividend.
    EXPECT_EQ(Divide(INT32_MIN, -1), INT32_MIN);
    EXPECT_THROW(Divide(1, 0), DivideByZeroException);
    // Rounding goes down, so -1 = -1 * 30 + 29. The built-in operators would give 0 and -1.
    EXPECT_EQ(FloorDivide(-1, 30), -1);
    EXPECT_EQ(FloorModulo(-1, 30), 29);
    EXPECT_EQ(FloorDivide(-30, 30), -1);
    EXPECT_EQ(FloorModulo(-30, 30), 0);
}

TEST(Number, Texts) {
    const struct {
        double value;
        const char* shown;
        const char* exact;
    } cases[] = {
        {(1 - 0.7) * 100, "30", "30.000000000000004"},
        {0.1, "0.1", "0.1"},
        {-1234.5, "-1234.5", "-1234.5"},
        {100, "100", "100"},
        {0.0001, "0.0001", "0.0001"},
        {0.00001, "1E-05", "1E-05"},
        {1e15, "1E+15", "1E+15"},
        {123456789012345.0, "123456789012345", "123456789012345"},
        {1.5e300, "1.5E+300", "1.5E+300"},
        {0, "0", "0"},
        {std::nan(""), "NaN", "NaN"},
        {-INFINITY, "-Infinity", "-Infinity"},
        {1.0 / 3, "0.333333333333333", "0.33333333333333331"},
    };
    // The shown form has at most 15 significant digits, which hides the error in
    // 30.000000000000004. The exact form uses up to 17. Exponents start at 1E+15 and at 1E-05.
    for (const auto& c : cases) {
        EXPECT_EQ(ToString(c.value), c.shown);
        EXPECT_EQ(ToRoundTripString(c.value), c.exact);
    }
    // A float gets 7 digits for display and 9 for the exact form.
    EXPECT_EQ(ToString(0.1f), "0.1");
    EXPECT_EQ(ToRoundTripString(1.0f / 3), "0.333333343");
}

TEST(Number, ReadsAllThatItWrites) {
    for (const double value : {1e15, 1e14, -4503599627370497.5, 999999999999999.0, 5e-324, 1.7976931348623157e308, 1e7,
                               123456789.0, -0.1, 1e-5, 0.3}) {
        EXPECT_EQ(ParseDouble(ToRoundTripString(value)), value);
        EXPECT_EQ(Parse<float>(ToRoundTripString(static_cast<float>(value))), static_cast<float>(value));
    }
    EXPECT_EQ(ToString(16777216.0f), "1.677722E+07");
    EXPECT_EQ(ToString(1e14), "100000000000000");
}

TEST(Number, Reading) {
    int32_t whole = 0;
    EXPECT_TRUE(TryParse(" +12 ", whole));
    EXPECT_EQ(whole, 12);
    EXPECT_FALSE(TryParse("12.7", whole));
    EXPECT_FALSE(TryParse("", whole));
    // Well-formed but too large is an overflow, while a malformed text is a format error.
    EXPECT_THROW(ParseInt32("99999999999"), OverflowException);
    EXPECT_THROW(ParseInt32("+-1"), FormatException);
    EXPECT_EQ(ParseDouble("1.5e3"), 1500);
    bool flag = false;
    EXPECT_TRUE(TryParse(" TrUe", flag) && flag);
    EXPECT_TRUE(TryParse("False", flag) && !flag);
    for (const char* text : {"", "1", "truefalse", "tru"}) EXPECT_FALSE(TryParse(text, flag)) << text;
}

TEST(Optional, ComparingWithAnAbsentValueIsFalse) {
    const std::optional<int> absent, five = 5;
    EXPECT_TRUE(Known(five) < 6);
    // An absent value makes both < and >= false, so negating one comparison does not yield the
    // other.
    EXPECT_FALSE(Known(absent) < 6);
    EXPECT_FALSE(Known(absent) >= 6);
    EXPECT_FALSE(Known(5) > absent);
}

TEST(Guid, TextAndBytes) {
    const auto guid = Guid::Parse("00112233-4455-6677-8899-aabbccddeeff");
    // The first group is stored with its lowest byte first, so 00112233 starts with 0x33.
    EXPECT_EQ(guid.ToByteArray()[0], 0x33);
    EXPECT_EQ(Guid(guid.ToByteArray()), guid);
    EXPECT_EQ(Guid::Parse("{00112233-4455-6677-8899-AABBCCDDEEFF}"), guid);
    EXPECT_EQ(guid.ToString("N"), "00112233445566778899aabbccddeeff");
    EXPECT_THROW(Guid::Parse("00112233-4455-6677-8899-aabbccddeef"), FormatException);
    EXPECT_THROW(guid.ToString("Q"), FormatException);
    EXPECT_NE(Guid::NewGuid(), Guid::NewGuid());
}

}
}
