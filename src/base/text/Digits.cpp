#include "base/text/Digits.h"

#include <algorithm>
#include <charconv>

namespace vantrel {

Digits::Digits(double value, int significant) noexcept {
    if (value == 0) return;
    char text[32];
    const char* end = std::to_chars(text, text + sizeof text, value, std::chars_format::scientific,
                                    std::clamp(significant, 1, 17) - 1)
                          .ptr;
    const char* at = text;
    _negative = *at == '-';
    if (_negative) ++at;
    for (; *at != 'e'; ++at)
        if (*at != '.') _digits[_count++] = *at;
    if (*++at == '+') ++at;
    std::from_chars(at, end, _point);
    ++_point;
    Trim();
}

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
