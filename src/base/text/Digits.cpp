#include "base/text/Digits.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace vantrel {

/// Reads the digits from a text such as "-1.25e-03", which std::to_chars() writes. `_point` becomes the number of
/// digits before the decimal point. This is -2 in the example, because the number is 0.00125.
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

/// Stores the fewest digits that are parsed to exactly this value. If there are more than `shown` digits, rounds the
/// value to `cut` digits instead. For example, 1/3 needs 16 digits. With `shown` = 15 and `cut` = 17, it becomes
/// 0.33333333333333331, which is still parsed to exactly the same value. With 15 and 15, it becomes 0.333333333333333,
/// which is only close to it.
template <class Real>
void Digits::Read(Real value, int shown, int cut) noexcept {
    if (value == 0) return;
    // Fast path for numbers with up to three decimals, such as 1.25. Takes the digits from the integer 1250, which is
    // exact below this limit.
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
    constexpr auto form = std::chars_format::scientific;
    char text[32];
    Take(text, std::to_chars(text, text + sizeof text, value, form).ptr);
    if (_count <= shown || _count == cut) return;
    // Usually it is enough to round the digits found above. But a single 5 after the first `cut` digits may itself be
    // the result of rounding. For example, it can stand for 4.9, which must be rounded down.
    const bool endsWithFive = _count == cut + 1 && _digits[cut] == '5';
    if (_count > cut && !endsWithFive) return Round(cut - _point);
    // Let to_chars() round the exact value. This also finds the missing digits if there are fewer than `cut`.
    Take(text, std::to_chars(text, text + sizeof text, value, form, std::clamp(cut, 1, 17) - 1).ptr);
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

/// Rounds to this number of decimals. Halves are rounded away from zero. A result of zero has no sign.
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
