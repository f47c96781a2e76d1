#include "base/text/NumberFormat.h"

#include <charconv>
#include <cmath>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/text/Culture.h"
#include "base/text/Digits.h"
#include "base/text/TextBuffer.h"

namespace vantrel {

namespace {

[[noreturn]] void FailFormat(std::string_view format) {
    throw FormatException(String::Concat({"Format specifier was invalid: ", format}));
}

constexpr std::string_view PerMille = "\u2030";

/// A standard format such as "N2": a letter and up to two digits. All other formats are patterns, such as "#,##0.0".
struct Standard {
    char letter = 0;     // in upper case, or 0 for a pattern
    int precision = -1;  // the digits after the letter, or -1 if there are none

    explicit Standard(std::string_view format) {
        if (format.empty() || format.size() > 3) return;
        const char upper = static_cast<char>(format[0] & ~0x20);
        if (upper < 'A' || upper > 'Z') return;
        int number = format.size() > 1 ? 0 : -1;
        for (const char c : format.substr(1)) {
            if (c < '0' || c > '9') return;
            number = number * 10 + (c - '0');
        }
        letter = upper;
        precision = number;
    }
};

/// Writes the digits before the decimal point. If there are fewer than `places`, writes zeros before them. Writes
/// `separator` between groups of three digits, unless it is empty.
void WriteWholePart(TextBuffer& to, const Digits& digits, int places, std::string_view separator) {
    for (int place = std::max(places, digits.Whole()) - 1; place >= 0; --place) {
        to.Add(digits.At(place));
        if (place && place % 3 == 0) to.Add(separator);
    }
}

void WriteFixed(TextBuffer& to, Digits digits, int places, bool groups, const NumberSigns& signs) {
    digits.Round(places);
    if (digits.IsNegative()) to.Add(signs.NegativeSign);
    WriteWholePart(to, digits, 1, groups ? signs.GroupSeparator.View() : std::string_view());
    if (places) to.Add(signs.DecimalSeparator);
    for (int place = 1; place <= places; ++place) to.Add(digits.At(-place));
}

/// Returns the length of the next part of a pattern: an escaped character, a quoted text or a single byte.
size_t TokenSize(std::string_view text, size_t at) {
    const char c = text[at];
    if (c == '\\') return std::min<size_t>(2, text.size() - at);
    if (c == '\'' || c == '"') {
        const auto end = text.find(c, at + 1);
        return (end == std::string_view::npos ? text.size() : end + 1) - at;
    }
    return 1;
}

/// Removes the first section from a pattern, together with its ';', and returns the section.
std::string_view CutSection(std::string_view& rest) {
    size_t end = 0;
    while (end < rest.size() && rest[end] != ';') end += TokenSize(rest, end);
    const auto section = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return section;
}

/// Writes numbers in a pattern such as "#,##0.0". The pattern has only one section here, because WritePattern() splits
/// "positive;negative;zero".
class Pattern {
public:
    explicit Pattern(std::string_view text) : _text(text) {
        int places = 0, point = -1, firstZero = -1, lastZero = 0, commas = 0;
        for (size_t i = 0; i < text.size(); i += TokenSize(text, i)) {
            const char c = text[i];
            if (c == '0' || c == '#') {
                if (point < 0 && commas) {
                    _groups = true;
                    commas = 0;
                }
                if (c == '0') {
                    if (firstZero < 0) firstZero = places;
                    lastZero = places + 1;
                }
                ++places;
            } else if (c == '.') {
                if (point < 0) point = places;
            } else if (c == ',') {
                if (places && point < 0) ++commas;
            } else if (c == '%') {
                _shift += 2;
            } else if (text.substr(i).starts_with(PerMille)) {
                _shift += 3;
            } else if (c == 'e' || c == 'E') {
                const char next = i + 1 < text.size() ? text[i + 1] : '\0';
                if (next == '0' || next == '+' || next == '-') FailFormat(text);  // scientific notation isn't supported
            }
        }
        // Each comma after the last digit of the whole part divides the number by 1000. So "0,," writes millions.
        _shift -= 3 * commas;
        _whole = point < 0 ? places : point;
        _fraction = places - _whole;
        _leastWhole = firstZero < 0 ? 0 : std::max(_whole - firstZero, 0);
        _leastFraction = std::max(lastZero - _whole, 0);
    }

    Digits Rounded(Digits digits) const {
        digits.Shift(_shift);
        digits.Round(_fraction);
        return digits;
    }

    void Write(TextBuffer& to, const Digits& digits, const NumberSigns& signs) const {
        const int highest = std::max(digits.Whole(), _leastWhole) - 1;
        const int lowest = -std::max(digits.Fraction(), _leastFraction);
        int place = std::max(highest + 1, _whole);  // the place that was written last
        const auto writeDownTo = [&](int last) {
            while (place > last) {
                if (--place > highest || place < lowest) continue;
                to.Add(digits.At(place));
                if (_groups && place > 0 && place % 3 == 0) to.Add(signs.GroupSeparator);
            }
        };
        int next = _whole;
        bool pointWritten = false;
        for (size_t i = 0, size; i < _text.size(); i += size) {
            const char c = _text[i];
            size = TokenSize(_text, i);
            if (c == '0' || c == '#') {
                writeDownTo(--next);  // the first '0' or '#' also writes all higher digits
            } else if (c == '.') {
                writeDownTo(next);
                if (!pointWritten && lowest < 0) to.Add(signs.DecimalSeparator);
                pointWritten = true;
            } else if (c == '\\') {
                to.Add(_text.substr(i + 1, size - 1));
            } else if (c == '\'' || c == '"') {
                const auto literal = _text.substr(i + 1, size - 1);
                to.Add(literal.ends_with(c) ? literal.substr(0, literal.size() - 1) : literal);
            } else if (c != ',') {
                to.Add(c);
            }
        }
    }

private:
    std::string_view _text;
    bool _groups = false;
    int _shift = 0;
    int _whole = 0;  // number of '0' and '#' before the decimal point, and after it
    int _fraction = 0;
    int _leastWhole = 0;  // minimum number of digits, because a '0' is always written
    int _leastFraction = 0;
};

/// Writes a number in a pattern such as "#,##0.0". The pattern can have up to three sections, separated by semicolons:
/// for positive numbers, for negative numbers and for zero. If a section is missing, the first one is used.
void WritePattern(TextBuffer& to, const Digits& digits, std::string_view format, const NumberSigns& signs) {
    auto rest = format;
    const auto positive = CutSection(rest), negative = CutSection(rest), zero = CutSection(rest);
    const auto zeroSection = zero.empty() ? positive : zero;
    auto section = positive;
    if (digits.IsNegative() && !negative.empty()) section = negative;
    if (digits.IsZero()) section = zeroSection;
    const Pattern pattern(section);
    const Digits rounded = pattern.Rounded(digits);
    // A number that is rounded to zero uses the section for zero.
    const bool usesZeroSection = section.data() == zeroSection.data();
    if (rounded.IsZero() && !usesZeroSection) return Pattern(zeroSection).Write(to, rounded, signs);
    // A section for negative numbers contains the minus sign, as in "0;-0". If the pattern has no such section, the
    // section for positive numbers is used, so write the minus sign here.
    const bool usesPositiveSection = section.data() == positive.data();
    if (rounded.IsNegative() && usesPositiveSection) to.Add(signs.NegativeSign);
    pattern.Write(to, rounded, signs);
}

/// Writes a number in one of the formats that integers and real numbers have in common: F (fixed decimals), N (also
/// with group separators), P (percent) or a pattern.
void WriteDigits(TextBuffer& to, Digits digits, const Standard& standard, std::string_view format,
                 const NumberSigns& signs) {
    const int places = standard.precision < 0 ? 2 : standard.precision;
    switch (standard.letter) {
    case 'F': return WriteFixed(to, digits, places, /*groups=*/false, signs);
    case 'N': return WriteFixed(to, digits, places, /*groups=*/true, signs);
    case 'P':
        digits.Shift(2);  // multiplies by 100
        WriteFixed(to, digits, places, /*groups=*/true, signs);
        return to.Add(" %");
    case 0: return WritePattern(to, digits, format, signs);  // the format is a pattern
    default: FailFormat(format);
    }
}

void WriteHex(TextBuffer& to, uint64_t value, bool upper, int minDigits) {
    char text[16];
    const int size = static_cast<int>(std::to_chars(text, text + sizeof text, value, 16).ptr - text);
    if (minDigits > size) to.Add(static_cast<size_t>(minDigits - size), '0');
    for (int i = 0; i < size; ++i) to.Add(upper && text[i] >= 'a' ? static_cast<char>(text[i] - 0x20) : text[i]);
}

void WriteDecimal(TextBuffer& to, uint64_t value, bool negative, int minDigits, const NumberSigns& signs) {
    char text[20];
    const int size = static_cast<int>(std::to_chars(text, text + sizeof text, value).ptr - text);
    if (negative) to.Add(signs.NegativeSign);
    if (minDigits > size) to.Add(static_cast<size_t>(minDigits - size), '0');
    to.Add({text, static_cast<size_t>(size)});
}

/// Writes an integer. `value` is its absolute value. The hexadecimal format writes `bits` instead, which contains the
/// integer as it is stored in memory: 0xFF for an `int8_t` of -1.
void WriteWhole(TextBuffer& to, uint64_t value, bool negative, uint64_t bits, std::string_view format,
                const Culture& culture) {
    if (format.empty()) return WriteDecimal(to, value, negative, /*minDigits=*/1, culture.Numbers);
    const Standard standard(format);
    switch (standard.letter) {
    case 'G':
    case 'R':
    case 'D': return WriteDecimal(to, value, negative, standard.precision, culture.Numbers);
    case 'X': return WriteHex(to, bits, format[0] == 'X', standard.precision);
    default: return WriteDigits(to, Digits(value, negative), standard, format, culture.Numbers);
    }
}

/// Writes the text of a number. Replaces "." by the decimal separator and "-" by the minus sign of `signs`.
void WriteTranslated(TextBuffer& to, std::string_view text, const NumberSigns& signs) {
    for (const char c : text) {
        if (c == '.')
            to.Add(signs.DecimalSeparator);
        else if (c == '-')
            to.Add(signs.NegativeSign);
        else
            to.Add(c);
    }
}

/// Writes a real number in the given format. Without a format, writes up to 7 digits of a float and 15 digits of a
/// double, because further digits aren't reliable.
template <class Real>
void WriteRealAs(TextBuffer& to, Real value, std::string_view format, const Culture& culture) {
    constexpr int ReliableDigits = sizeof(Real) == sizeof(float) ? 7 : 15;
    char text[MaxNumberText];
    const Standard standard(format);
    const char* end = nullptr;
    if (format.empty() || standard.letter == 'G' || !std::isfinite(value)) {
        const bool hasPrecision = standard.letter == 'G' && standard.precision > 0;
        end = WriteGeneral(text, value, hasPrecision ? standard.precision : ReliableDigits);
    } else if (standard.letter == 'R') {
        end = WriteRoundTrip(text, value);
    } else {
        return WriteDigits(to, Digits(value, ReliableDigits, ReliableDigits), standard, format, culture.Numbers);
    }
    WriteTranslated(to, {text, static_cast<size_t>(end - text)}, culture.Numbers);
}

}

void WriteWhole(TextBuffer& to, int64_t value, int size, std::string_view format, const Culture& culture) {
    const bool negative = value < 0;
    const auto bits = static_cast<uint64_t>(value);
    WriteWhole(to, negative ? 0 - bits : bits, negative, size < 8 ? bits & ((uint64_t{1} << size * 8) - 1) : bits,
               format, culture);
}
void WriteWhole(TextBuffer& to, uint64_t value, std::string_view format, const Culture& culture) {
    WriteWhole(to, value, /*negative=*/false, value, format, culture);
}
void WriteReal(TextBuffer& to, double value, std::string_view format, const Culture& culture) {
    WriteRealAs(to, value, format, culture);
}
void WriteReal(TextBuffer& to, float value, std::string_view format, const Culture& culture) {
    WriteRealAs(to, value, format, culture);
}

}
