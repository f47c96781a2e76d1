#include "base/Number.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "base/Exception.h"
#include "base/text/Digits.h"

namespace vantrel {

namespace {

constexpr double Powers[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};

/// Writes a number in plain notation, such as 1500 or 0.0015. But if it is below 0.0001, or has more than `maxWhole`
/// digits before the decimal point, writes it in scientific notation, such as 1.5E-05.
char* WriteDigits(char* to, const Digits& number, int maxWhole) {
    // The number of digits before the decimal point. For small numbers, this is minus the number of zeros after the
    // point: -2 for 0.001.
    const int point = number.Whole();
    if (number.IsNegative()) *to++ = '-';
    const bool isScientific = point <= -4 || point > maxWhole;
    if (isScientific) {
        to = number.Write(to, 0, 1);
        if (number.Count() > 1) {
            *to++ = '.';
            to = number.Write(to, 1, number.Count());
        }
        *to++ = 'E';
        *to++ = point > 0 ? '+' : '-';
        const int exponent = std::abs(point - 1);
        if (exponent < 10) *to++ = '0';
        return std::to_chars(to, to + 4, exponent).ptr;
    }
    if (point > 0)
        to = number.Write(to, 0, point);
    else
        *to++ = '0';
    if (number.Fraction()) {
        *to++ = '.';
        for (int i = point; i < 0; ++i) *to++ = '0';  // the zeros after the point
        to = number.Write(to, std::max(point, 0), number.Count());
    }
    return to;
}

/// Returns the text of NaN, of the infinite numbers and of 0, because `Digits` has no digits for them. Returns null for
/// all other numbers.
template <class Real>
const char* SpecialText(Real value) {
    if (value != value) return "NaN";
    if (value == std::numeric_limits<Real>::infinity()) return "Infinity";
    if (value == -std::numeric_limits<Real>::infinity()) return "-Infinity";
    if (value == 0) return "0";
    return nullptr;
}

/// Writes a number and returns the end of the text. If up to `shown` digits are enough to parse exactly the same number
/// again, writes these. Otherwise rounds the number to `exact` digits. For example, 1/3 would need 16 digits.
/// ToString() passes 15 and 15, which gives 0.333333333333333. WriteRoundTrip() passes 15 and 17, which gives
/// 0.33333333333333331. 17 digits are enough for every `double`.
template <class Real>
char* Write(char* to, Real value, int shown, int exact) {
    shown = std::clamp(shown, 1, 17);
    if (const char* text = SpecialText(value)) {
        while (*text) *to++ = *text++;
        return to;
    }
    // Fast path for integers with up to `shown` digits, because most numbers in the game are such integers. With more
    // than 15 digits, a `double` may not store an integer exactly.
    if (std::fabs(value) < Powers[std::min(shown, 15)])
        if (const auto whole = static_cast<int64_t>(value); static_cast<Real>(whole) == value)
            return std::to_chars(to, to + MaxNumberText, whole).ptr;
    const Digits digits(value, shown, exact);
    // An integer with 17 digits that are all written needs no exponent, but 10^16 with its zeros does: "1E+16".
    const int maxWhole = digits.Count() > shown ? exact : shown;
    return WriteDigits(to, digits, maxWhole);
}

template <class Whole>
String WholeText(Whole value) {
    char text[24];
    return std::string_view(text, static_cast<size_t>(std::to_chars(text, text + sizeof text, value).ptr - text));
}

/// Corrects the small error of a product before RoundTo() rounds it. For example, 1.005 * 100 should be 100.5, but a
/// `double` can't store 1.005 exactly, so the product is 100.49999999999999. This function then returns 100.5. Other
/// values are returned unchanged: if they aren't so close to a half, the error doesn't change the rounded result.
double WithoutSmallError(double value) {
    const double beyondHalf = std::fabs(std::fabs(value - std::trunc(value)) - 0.5);
    if (beyondHalf > 1e-14 * std::fabs(value)) return value;
    // The error only affects the digits after the 15th. So write the value with 15 digits, and parse this text.
    char text[MaxNumberText];
    const char* end = WriteGeneral(text, value, 15);
    std::from_chars(text, end, value);
    return value;
}

template <class Round>
double RoundTo(double value, int digits, Round round) {
    if (digits < 0 || digits > 15) throw ArgumentOutOfRangeException("digits");
    if (digits == 0) return round(value);
    const double scaled = value * Powers[digits];
    if (!(std::fabs(scaled) < 1e15)) return value;  // the value is too large to have decimals
    return round(WithoutSmallError(scaled)) / Powers[digits];
}

std::string_view Trimmed(std::string_view text) {
    const auto isSpace = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
    return text;
}

/// Call this if the real number in the text doesn't fit into its type. Returns true if the number is too close to zero,
/// such as "1e-999", and false if it is too large.
bool IsTiny(std::string_view text) noexcept {
    const auto mantissa = text.substr(0, text.find_first_of("eE"));
    auto power = text.substr(std::min(mantissa.size() + 1, text.size()));
    if (power.starts_with('+')) power.remove_prefix(1);
    int exponent = 0;
    if (std::from_chars(power.data(), power.data() + power.size(), exponent).ec == std::errc::result_out_of_range)
        return power.starts_with('-');
    // A number that doesn't fit is either huge or extremely close to zero. So it is enough to know whether it is below
    // 1. This is the case if the decimal point, moved by the exponent, is before the first digit that isn't 0. For
    // example, 12.5e-3 is 0.0125.
    const auto point = static_cast<int64_t>(std::min(mantissa.find('.'), mantissa.size())) + exponent;
    const auto firstDigit = static_cast<int64_t>(mantissa.find_first_of("123456789"));
    return point - firstDigit < 0;
}

/// Parses a number. Returns an error code, or {} if the text is valid. After an error, `value` stays unchanged. A real
/// number that is too close to zero becomes 0.
template <class T>
std::errc Read(std::string_view text, T& value) noexcept {
    text = Trimmed(text);
    if (text.starts_with('+')) {  // std::from_chars() doesn't accept a plus sign
        text.remove_prefix(1);
        if (text.starts_with('-')) return std::errc::invalid_argument;
    }
    T read{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), read);
    if (error == std::errc::invalid_argument || end != text.data() + text.size()) return std::errc::invalid_argument;
    if constexpr (std::is_floating_point_v<T>) {
        if (error != std::errc()) {
            if (!IsTiny(text)) return error;
            read = 0;
        }
        // Refuse other spellings, such as "inf" and "nan", which std::from_chars() accepts.
        if (!std::isfinite(read) && text != "NaN" && text != "Infinity" && text != "-Infinity")
            return std::errc::invalid_argument;
    } else if (error != std::errc()) {
        return error;
    }
    value = read;
    return {};
}

}

double RoundHalfToEven(double value, int digits) {
    // nearbyint() rounds halves to even in the default rounding mode, which this program never changes.
    return RoundTo(value, digits, [](double v) { return std::nearbyint(v); });
}

double RoundHalfAwayFromZero(double value, int digits) {
    return RoundTo(value, digits, [](double v) { return std::round(v); });
}

char* WriteGeneral(char* to, double value, int digits) noexcept { return Write(to, value, digits, digits); }
char* WriteGeneral(char* to, float value, int digits) noexcept { return Write(to, value, digits, digits); }

String ToString(double value) {
    char text[MaxNumberText];
    return std::string_view(text, static_cast<size_t>(WriteGeneral(text, value, 15) - text));
}

String ToString(float value) {
    char text[MaxNumberText];
    return std::string_view(text, static_cast<size_t>(WriteGeneral(text, value, 7) - text));
}

String ToString(int32_t value) { return WholeText(value); }
String ToString(int64_t value) { return WholeText(value); }
String ToString(uint32_t value) { return WholeText(value); }
String ToString(uint64_t value) { return WholeText(value); }

/// Writes a text that is parsed to exactly this value. It is the shortest such text if 15 digits are enough. Otherwise
/// it has up to 17 digits. Returns the end of the text.
char* WriteRoundTrip(char* to, double value) noexcept {
    // Fast path for numbers with up to three decimals. For example, 1.25 is 1250 / 1000. If this division gives exactly
    // `value`, parsing the text "1.25" does so too. Larger numbers could need more than 15 digits.
    if (std::fabs(value) < 1e11) {
        const auto thousandths = static_cast<int64_t>(value * 1000 + (value < 0 ? -0.5 : 0.5));
        if (static_cast<double>(thousandths) / 1000 == value) {
            if (thousandths < 0) *to++ = '-';
            const auto digits = static_cast<uint64_t>(std::abs(thousandths));
            to = std::to_chars(to, to + MaxNumberText, digits / 1000).ptr;
            auto rest = static_cast<int>(digits % 1000);
            if (rest) *to++ = '.';
            // Write the first of the three decimals, and move the others forward, until only zeros are left. For 0.125,
            // `rest` is 125, then 250, then 500.
            for (; rest; rest = rest % 100 * 10) *to++ = static_cast<char>('0' + rest / 100);
            return to;
        }
    }
    return Write(to, value, 15, 17);
}
char* WriteRoundTrip(char* to, float value) noexcept { return Write(to, value, 7, 9); }

String ToRoundTripString(double value) {
    char text[MaxNumberText];
    return std::string_view(text, static_cast<size_t>(WriteRoundTrip(text, value) - text));
}

String ToRoundTripString(float value) {
    char text[MaxNumberText];
    return std::string_view(text, static_cast<size_t>(WriteRoundTrip(text, value) - text));
}

bool TryParse(std::string_view text, int32_t& value) noexcept { return Read(text, value) == std::errc(); }
bool TryParse(std::string_view text, int64_t& value) noexcept { return Read(text, value) == std::errc(); }
bool TryParse(std::string_view text, double& value) noexcept { return Read(text, value) == std::errc(); }
bool TryParse(std::string_view text, bool& value) noexcept {
    text = Trimmed(text);
    const auto is = [&](std::string_view word) {
        return std::equal(text.begin(), text.end(), word.begin(), word.end(),
                          [](char a, char b) { return (a | 0x20) == b; });  // converts an ASCII letter to lower case
    };
    const bool isTrue = is("true");
    if (!isTrue && !is("false")) return false;
    value = isTrue;
    return true;
}

template <class T>
T Parse(std::string_view text) {
    T value{};
    const auto error = Read(text, value);
    if (error == std::errc::result_out_of_range)
        throw OverflowException("Value was either too large or too small");
    if (error != std::errc()) throw FormatException("Input string was not in the correct format");
    return value;
}
template int8_t Parse(std::string_view);
template uint8_t Parse(std::string_view);
template int16_t Parse(std::string_view);
template uint16_t Parse(std::string_view);
template int32_t Parse(std::string_view);
template uint32_t Parse(std::string_view);
template int64_t Parse(std::string_view);
template uint64_t Parse(std::string_view);
template float Parse(std::string_view);
template double Parse(std::string_view);

}
