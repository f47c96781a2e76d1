#pragma once

#include <algorithm>
#include <cstdint>

namespace vantrel {

/// Whole pixels of a picture, counted from its lower left corner. `right` and `top` are the first ones outside.
struct PixelRect {
    int32_t left = 0, bottom = 0, right = 0, top = 0;

    constexpr bool IsEmpty() const noexcept { return left >= right || bottom >= top; }
    /// What both cover.
    friend constexpr PixelRect operator&(const PixelRect& a, const PixelRect& b) noexcept {
        return {std::max(a.left, b.left), std::max(a.bottom, b.bottom), std::min(a.right, b.right),
                std::min(a.top, b.top)};
    }
    /// The smallest around both.
    friend constexpr PixelRect operator|(const PixelRect& a, const PixelRect& b) noexcept {
        if (a.IsEmpty()) return b;
        if (b.IsEmpty()) return a;
        return {std::min(a.left, b.left), std::min(a.bottom, b.bottom), std::max(a.right, b.right),
                std::max(a.top, b.top)};
    }
    friend constexpr bool operator==(const PixelRect& a, const PixelRect& b) noexcept = default;
};

}
