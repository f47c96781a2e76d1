#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "base/String.h"

namespace vantrel {

// Rounding functions. The first two differ in how they round a half. With `digits` they round the decimal number that
// is shown for the value: 1.15 becomes 1.2, although the stored value is slightly smaller than 1.15.

double RoundHalfToEven(double value, int digits = 0);
double RoundHalfAwayFromZero(double value, int digits = 0);
inline double RoundUp(double value) noexcept { return std::ceil(value); }
inline double RoundDown(double value) noexcept { return std::floor(value); }
inline double RoundTowardZero(double value) noexcept { return std::trunc(value); }

/// Converts a real number to an integer by cutting off its fraction. If it doesn't fit, returns the nearest integer
/// that does. Returns 0 for NaN.
template <class Whole>
constexpr Whole ToWhole(double value) noexcept {
    using Limits = std::numeric_limits<Whole>;
    if (value != value) return 0;
    // For 64 bits, the largest integer is 2^63 - 1, but its conversion to `double` gives 2^63. This is already too
    // large, so compare with `>=`.
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    return static_cast<Whole>(value);
}
constexpr int32_t ToInt32(double value) noexcept { return ToWhole<int32_t>(value); }
constexpr int64_t ToInt64(double value) noexcept { return ToWhole<int64_t>(value); }

/// Divides integers and cuts off the fraction. Throws `DivideByZeroException` for a division by zero.
template <class A, class B>
constexpr auto Divide(A value, B by) {
    static_assert(std::is_integral_v<A> && std::is_integral_v<B>);
    using Result = std::common_type_t<A, B>;
    if (by == 0) ThrowDivideByZero();
    // Dividing the smallest integer by -1 would crash, because the result is too large for the type. For example, 8
    // bits can store -128, but not 128. So negate the value instead. Then such a result wraps around to -128, as after
    // an addition that is too large.
    if constexpr (std::is_signed_v<Result>)
        if (by == -1) return static_cast<Result>(0 - static_cast<std::make_unsigned_t<Result>>(value));
    return static_cast<Result>(static_cast<Result>(value) / static_cast<Result>(by));
}
/// Returns the remainder of Divide(). It has the sign of `value`.
template <class A, class B>
constexpr auto Remainder(A value, B by) {
    using Result = std::common_type_t<A, B>;
    if (by == 0) ThrowDivideByZero();
    if constexpr (std::is_signed_v<Result>)
        if (by == -1) return Result(0);  // the smallest integer % -1 would crash
    return static_cast<Result>(static_cast<Result>(value) % static_cast<Result>(by));
}
/// Like Divide() and Remainder(), but they round down. Use them for coordinates, which may be negative: with blocks of
/// 10, the coordinate -1 is in block -1, at position 9 of this block.
template <class A, class B>
constexpr auto FloorDivide(A value, B by) {
    const auto cut = Divide(value, by);
    return Remainder(value, by) != 0 && (value < 0) != (by < 0) ? cut - 1 : cut;
}
template <class A, class B>
constexpr auto FloorModulo(A value, B by) {
    const auto rest = Remainder(value, by);
    return rest != 0 && (rest < 0) != (by < 0) ? rest + by : rest;
}

// ToString() converts a number to text. The decimal separator is always a point. Doubles get at most 15 digits and
// floats at most 7, so rounding errors don't show: (1 - 0.7) * 100 becomes "30", not "30.000000000000004".
String ToString(double value);
String ToString(float value);
String ToString(int32_t value);
String ToString(int64_t value);
String ToString(uint32_t value);
String ToString(uint64_t value);
inline String ToString(bool value) { return value ? "True" : "False"; }
/// Returns a text that is parsed to exactly the same value.
String ToRoundTripString(double value);
String ToRoundTripString(float value);
// The `Write` functions write a number as text into a buffer of at least `MaxNumberText` characters. They return the
// end of the text.
inline constexpr int MaxNumberText = 40;
char* WriteRoundTrip(char* to, double value) noexcept;
char* WriteRoundTrip(char* to, float value) noexcept;
// WriteGeneral() writes a number with up to `digits` significant digits. The maximum is 17.
char* WriteGeneral(char* to, double value, int digits) noexcept;
char* WriteGeneral(char* to, float value, int digits) noexcept;

// TryParse() and Parse() convert a text to a number. The decimal separator is always a point. White space around the
// number is allowed. If the text is invalid or the number doesn't fit its type, TryParse() returns false, and Parse()
// throws `FormatException` or `OverflowException`.
bool TryParse(std::string_view text, int32_t& value) noexcept;
bool TryParse(std::string_view text, int64_t& value) noexcept;
bool TryParse(std::string_view text, double& value) noexcept;
/// Accepts "True" and "False" in upper or lower case.
bool TryParse(std::string_view text, bool& value) noexcept;
/// Parses a number of any type. A real number that is too small for its type becomes 0.
template <class T>
T Parse(std::string_view text);
inline int32_t ParseInt32(std::string_view text) { return Parse<int32_t>(text); }
inline double ParseDouble(std::string_view text) { return Parse<double>(text); }

}
