#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "base/String.h"

namespace vantrel {

// Rounding, named by what it does with a half. With digits it rounds the decimal number that the value shows: 1.15
// gives 1.2, though the nearest double lies below it.

double RoundHalfToEven(double value, int digits = 0);
double RoundHalfAwayFromZero(double value, int digits = 0);
inline double RoundUp(double value) noexcept { return std::ceil(value); }
inline double RoundDown(double value) noexcept { return std::floor(value); }
inline double RoundTowardZero(double value) noexcept { return std::trunc(value); }

/// Whole number from a real one, cut toward zero: what doesn't fit gives the nearest that does, not-a-number 0.
template <class Whole>
constexpr Whole ToWhole(double value) noexcept {
    using Limits = std::numeric_limits<Whole>;
    if (value != value) return 0;
    // 2^63 is the first double above the largest 64-bit number, whose own double it is.
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    return static_cast<Whole>(value);
}
constexpr int32_t ToInt32(double value) noexcept { return ToWhole<int32_t>(value); }
constexpr int64_t ToInt64(double value) noexcept { return ToWhole<int64_t>(value); }

/// Division of whole numbers, cut toward zero; by zero it throws `DivideByZeroException`.
template <class A, class B>
constexpr auto Divide(A value, B by) {
    static_assert(std::is_integral_v<A> && std::is_integral_v<B>);
    using Result = std::common_type_t<A, B>;
    if (by == 0) ThrowDivideByZero();
    // The smallest number has no positive twin: the result wraps, as in every other operation.
    if constexpr (std::is_signed_v<Result>)
        if (by == -1) return static_cast<Result>(0 - static_cast<std::make_unsigned_t<Result>>(value));
    return static_cast<Result>(static_cast<Result>(value) / static_cast<Result>(by));
}
/// Rest of `Divide`, with the sign of `value`.
template <class A, class B>
constexpr auto Remainder(A value, B by) {
    using Result = std::common_type_t<A, B>;
    if (by == 0) ThrowDivideByZero();
    if constexpr (std::is_signed_v<Result>)
        if (by == -1) return Result(0);
    return static_cast<Result>(static_cast<Result>(value) % static_cast<Result>(by));
}
/// Division and rest that floor, for coordinates left and right of zero alike: -1 is in block -1 at its last place.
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

// Texts in the invariant culture. Doubles show 15 significant digits, floats 7: (1 - 0.7) * 100 gives "30".
String ToString(double value);
String ToString(float value);
String ToString(int32_t value);
String ToString(int64_t value);
String ToString(uint32_t value);
String ToString(uint64_t value);
inline String ToString(bool value) { return value ? "True" : "False"; }
/// Shortest text that reads back to the same value: 15 digits (7) where they do, else 17 (9).
String ToRoundTripString(double value);
String ToRoundTripString(float value);
/// The same into a buffer of `MaxNumberText` characters; gives the end.
inline constexpr int MaxNumberText = 40;
char* WriteRoundTrip(char* to, double value) noexcept;
char* WriteRoundTrip(char* to, float value) noexcept;
char* WriteWhole(char* to, int64_t value) noexcept;
char* WriteWhole(char* to, uint64_t value) noexcept;
/// With this many significant digits, 17 at most; `ToString` shows 15.
char* WriteGeneral(char* to, double value, int digits) noexcept;
char* WriteGeneral(char* to, float value, int digits) noexcept;

// Reading in the invariant culture. The strict forms take white space around the number and nothing else; what isn't
// one throws `FormatException`, what doesn't fit `OverflowException`.
bool TryParse(std::string_view text, int32_t& value) noexcept;
bool TryParse(std::string_view text, int64_t& value) noexcept;
bool TryParse(std::string_view text, double& value) noexcept;
/// "True" or "False" in any letter case.
bool TryParse(std::string_view text, bool& value) noexcept;
/// Any kind of number; a real one too small for its type gives 0.
template <class T>
T Parse(std::string_view text);
inline int32_t ParseInt32(std::string_view text) { return Parse<int32_t>(text); }
inline int64_t ParseInt64(std::string_view text) { return Parse<int64_t>(text); }
inline double ParseDouble(std::string_view text) { return Parse<double>(text); }

}
