#pragma once

#include <cstdint>

namespace vantrel {

/// The decimal digits of a number, for rounding and writing it.
class Digits {
public:
    /// Stores the digits of a finite number. If up to `shown` digits are enough to parse exactly the same number again,
    /// stores these. Otherwise rounds the number to `cut` digits, at most 17. For example, 1/3 would need 16 digits:
    /// - ToString() passes 15 for both, and writes 0.333333333333333.
    /// - ToRoundTripString() passes 15 and 17, because 17 digits are enough for every `double`. It writes
    ///   0.33333333333333331.
    Digits(double value, int shown, int cut) noexcept;
    Digits(float value, int shown, int cut) noexcept;
    Digits(uint64_t value, bool negative) noexcept;

    bool IsZero() const noexcept { return _count == 0; }
    bool IsNegative() const noexcept { return _negative; }
    int Count() const noexcept { return _count; }
    /// Number of digits before the decimal point, such as 2 for 12.5. For a number below 1, this is minus the number of
    /// zeros after the point: 0 for 0.5 and -2 for 0.001.
    int Whole() const noexcept { return _point; }
    /// Number of digits after the decimal point.
    int Fraction() const noexcept { return _count > _point ? _count - _point : 0; }
    /// Returns the digit at a place: 0 for ones, 1 for tens, -1 for tenths.
    char At(int place) const noexcept {
        const int index = _point - 1 - place;
        return index >= 0 && index < _count ? _digits[index] : '0';
    }

    /// Writes the digits with the indexes from `from` to `end` - 1. The first digit of the number has the index 0.
    /// Writes zeros for indexes after the last digit. Returns the end of the text.
    char* Write(char* to, int from, int end) const noexcept {
        for (int i = from; i < end; ++i) *to++ = i < _count ? _digits[i] : '0';
        return to;
    }

    void Shift(int places) noexcept {
        if (_count) _point += places;
    }
    /// Rounds to this number of decimals. Halves are rounded away from zero. A result of zero has no sign.
    void Round(int places) noexcept;

private:
    template <class Real>
    void Read(Real value, int shown, int cut) noexcept;
    void Take(const char* text, const char* end) noexcept;
    void Trim() noexcept;

    char _digits[24];
    int _count = 0;  // without zeros at the end
    int _point = 0;  // number of digits before the decimal point
    bool _negative = false;
};

}
