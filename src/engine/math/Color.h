#pragma once

namespace vantrel {

struct TypeInfo;

/// A colour. Red, green, blue and opacity go from 0 to 1. In templates, it is written as "#ff8000" or "#ff800080".
struct Color {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float r = 0, g = 0, b = 0, a = 0;

    static constexpr Color White() noexcept { return {1, 1, 1, 1}; }
    static constexpr Color Black() noexcept { return {0, 0, 0, 1}; }
    constexpr Color WithAlpha(float alpha) const noexcept { return {r, g, b, alpha}; }
    friend constexpr Color operator*(Color x, Color y) noexcept { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    friend constexpr bool operator==(const Color& a, const Color& b) noexcept = default;
};

}
