/*
 * Converts colours between floats and bytes, implicitly in both directions; going to bytes clamps
 * and rounds each component.
 */
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/math/Color.h"

namespace vantrel {

/// A colour with one byte for each component. Vertices and pixels use it.
struct Color32 {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    uint8_t r = 0, g = 0, b = 0, a = 0;

    constexpr Color32() noexcept = default;
    // Without `a` the colour is opaque, whereas `Color32()` is fully transparent.
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) noexcept : r(r), g(g), b(b), a(a) {}
    constexpr Color32(const Color& color) noexcept
        : r(Byte(color.r)), g(Byte(color.g)), b(Byte(color.b)), a(Byte(color.a)) {}
    constexpr operator Color() const noexcept { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    friend constexpr bool operator==(const Color32& a, const Color32& b) noexcept = default;

private:
    static constexpr uint8_t Byte(float part) noexcept {
        // Clamping comes first because casting an out-of-range float is undefined. The cast
        // truncates, so adding 0.5 rounds: 0.5 gives 127.5, then 128.
        return static_cast<uint8_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f);
    }
};

}
