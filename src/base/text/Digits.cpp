#include "base/text/Digits.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace vantrel {

/// Parses a number in the form "-d.ddde-dd", which std::to_chars() writes. `_point` becomes the number of digits before
/// the decimal point.
void Digits::Take(const char* text, const char* end) noexcept {
    _negative = *text == '-';
    if (_negative) ++text;
    const char* exponent = end - 1;
    while (*exponent != 'e') --exponent;
    _digits[0] = text[0];
    _count = std::max(static_cast<int>(exponent - text) - 1, 1);  // without the decimal point, which "5e+00" lacks
    std::memcpy(_digits + 1, text + 2, static_cast<size_t>(_count - 1));
    // Skip a plus sign, because from_chars() doesn't accept it.
    std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, _point);
    ++_point;  // a number with the exponent 0 has one digit before the decimal point
}

/// Stores the fewest digits that are parsed to exactly this value. If these are more than `shown` digits, rounds the
/// value to `cut` digits instead. For example, 1/3 needs 16 digits. With `shown` = 15 and `cut` = 17, it becomes
/// 0.33333333333333331. With 15 and 15, it becomes 0.333333333333333.
template <class Real>
void Digits::Read(Real value, int shown, int cut) noexcept {
    if (value == 0) return;
    // Fast path for numbers with up to three decimals. They have so few digits that they are also the shortest digits
    // of the value.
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
    // Usually it is enough to round the shortest digits. But if only a 5 follows after the digits to keep, the exact
    // value can be slightly below or above this half. Then to_chars() must round the value itself. It also finds the
    // further digits if there are fewer than `cut`.
    if (_count > cut && !(_count == cut + 1 && _digits[cut] == '5')) return Round(cut - _point);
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
        // Each 9 becomes 0, and zeros at the end aren't stored. The digit before them increases by one.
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
