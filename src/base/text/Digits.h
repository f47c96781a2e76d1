#pragma once

#include <cstdint>

namespace vantrel {

/// The decimal digits of a number, to be rounded and laid out.
class Digits {
public:
    /// A finite number by the shortest digits that read back to it. When those are more than `shown`, by its first
    /// `cut` ones; 17 at most.
    Digits(double value, int shown, int cut) noexcept;
    Digits(float value, int shown, int cut) noexcept;
    Digits(uint64_t value, bool negative) noexcept;

    bool IsZero() const noexcept { return _count == 0; }
    bool IsNegative() const noexcept { return _negative; }
    int Count() const noexcept { return _count; }
    /// Places before the decimal point that the number needs; 0 or less for a number below 1.
    int Whole() const noexcept { return _point; }
    /// Places after it.
    int Fraction() const noexcept { return _count > _point ? _count - _point : 0; }
    /// The digit at a place: 0 for ones, 1 for tens, -1 for tenths.
    char At(int place) const noexcept {
        const int index = _point - 1 - place;
        return index >= 0 && index < _count ? _digits[index] : '0';
    }

    /// Writes the digits between two places counted from the first one, with zeros after the last; gives the end.
    char* Write(char* to, int from, int end) const noexcept {
        for (int i = from; i < end; ++i) *to++ = i < _count ? _digits[i] : '0';
        return to;
    }

    void Shift(int places) noexcept {
        if (_count) _point += places;
    }
    /// To this many places after the point, halves away from zero. What becomes zero loses its sign.
    void Round(int places) noexcept;

private:
    template <class Real>
    void Read(Real value, int shown, int cut) noexcept;
    void Take(const char* text, const char* end) noexcept;
    void Trim() noexcept;

    char _digits[24];
    int _count = 0;  // without zeros at the end
    int _point = 0;  // where the decimal point stands, counted from the first digit
    bool _negative = false;
};

}
