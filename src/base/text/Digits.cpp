#include "base/text/Digits.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace vantrel {

/// Reads the digits from a text in scientific notation, which std::to_chars() has written. For example, "1.25e+01" is
/// 12.5, so it sets `_digits` to "125" and `_point` to 2, because two digits are before the decimal point. `_point` is
/// negative if the number has zeros after the point: "1.25e-03" is 0.00125, so it is -2.
void Digits::Take(const char* text, const char* end) noexcept {
    _negative = *text == '-';
    if (_negative) ++text;
    const char* exponent = end - 1;
    while (*exponent != 'e') --exponent;
    _digits[0] = text[0];
    // All characters before the "e" are digits, except for the decimal point. "5e+00" has one digit and no point.
    _count = std::max(static_cast<int>(exponent - text) - 1, 1);
    std::memcpy(_digits + 1, text + 2, static_cast<size_t>(_count - 1));
    // Skip a plus sign, because from_chars() doesn't accept it.
    std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, _point);
    ++_point;  // a number with the exponent 0 has one digit before the decimal point
}

/// Stores the digits of a number. The constructor in `Digits.h` describes `shown` and `cut`.
template <class Real>
void Digits::Read(Real value, int shown, int cut) noexcept {
    if (value == 0) return;
    // Fast path for numbers with up to three decimals. For example, 1.25 has the digits of the integer 1250. Larger
    // products than this limit may be rounded, so their digits can be wrong.
    constexpr Real LargestExact = sizeof(Real) == sizeof(float) ? 1e6 : 1e15;
    const Real thousandths = value * 1000;
    if (std::fabs(thousandths) < LargestExact) {
        const auto whole = static_cast<int64_t>(thousandths);
        if (static_cast<Real>(whole) / 1000 == value) {
            *this = Digits(static_cast<uint64_t>(std::abs(whole)), whole < 0);
            _point -= 3;
            if (_count <= shown) return;
            // There are too many digits, so the code below starts again and rounds the value.
        }
    }
    constexpr auto Scientific = std::chars_format::scientific;
    char text[32];
    Take(text, std::to_chars(text, text + sizeof text, value, Scientific).ptr);
    if (_count <= shown || _count == cut) return;
    // Usually it is enough to round the digits found above. But if only a 5 follows the first `cut` digits, to_chars()
    // may have rounded it up from 4.9. Rounding it up again would be wrong.
    const bool endsWithFive = _count == cut + 1 && _digits[cut] == '5';
    if (_count > cut && !endsWithFive) return Round(cut - _point);
    // Let to_chars() round the exact value to `cut` digits. This is also necessary if fewer digits were found above:
    // 1/3 has 16, so a 17th is missing if `cut` is 17.
    Take(text, std::to_chars(text, text + sizeof text, value, Scientific, std::clamp(cut, 1, 17) - 1).ptr);
    Trim();
}

Digits::Digits(double value, int shown, int cut) noexcept { Read(value, shown, cut); }
Digits::Digits(float value, int shown, int cut) noexcept { Read(value, shown, cut); }

Digits::Digits(uint64_t value, bool negative) noexcept {
    if (value == 0) return;
    _negative = negative;
    _count = _point = static_cast<int>(std::to_chars(_digits, _digits + sizeof _digits, value).ptr - _digits);
    Trim();
}

void Digits::Trim() noexcept {
    while (_count && _digits[_count - 1] == '0') --_count;
}

void Digits::Round(int places) noexcept {
    const int kept = _point + places;
    if (kept >= _count) return;
    const bool up = kept >= 0 && _digits[kept] >= '5';
    _count = std::max(kept, 0);
    if (up) {
        // Round up. A 9 becomes 0, and the digit before it increases instead. Zeros at the end aren't stored.
        while (_count && _digits[_count - 1] == '9') --_count;
        if (_count) {
            ++_digits[_count - 1];
        } else {
            _digits[_count++] = '1';
            ++_point;
        }
    } else {
        Trim();
    }
    if (!_count) {
        _point = 0;
        _negative = false;
    }
}

}
