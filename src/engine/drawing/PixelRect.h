#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace vantrel {

/// A rectangle of whole pixels. (0, 0) is the lower left corner of the picture. `right` and `top` are just outside the
/// rectangle.
struct PixelRect {
    int32_t left = 0, bottom = 0, right = 0, top = 0;

    constexpr bool IsEmpty() const noexcept { return left >= right || bottom >= top; }
    constexpr int64_t Area() const noexcept { return IsEmpty() ? 0 : int64_t{right - left} * (top - bottom); }
    /// Returns the part that both rectangles cover.
    friend constexpr PixelRect operator&(const PixelRect& a, const PixelRect& b) noexcept {
        return {std::max(a.left, b.left), std::max(a.bottom, b.bottom), std::min(a.right, b.right),
                std::min(a.top, b.top)};
    }
    /// Returns the smallest rectangle that contains both rectangles.
    friend constexpr PixelRect operator|(const PixelRect& a, const PixelRect& b) noexcept {
        if (a.IsEmpty()) return b;
        if (b.IsEmpty()) return a;
        return {std::min(a.left, b.left), std::min(a.bottom, b.bottom), std::max(a.right, b.right),
                std::max(a.top, b.top)};
    }
    friend constexpr bool operator==(const PixelRect& a, const PixelRect& b) noexcept = default;
};

/// A set of rectangles in a picture, for example those that have changed. They never overlap. Rectangles that are close
/// together are merged.
class PixelParts {
public:
    PixelParts() = default;
    PixelParts(const PixelRect& part) { Add(part); }

    void Add(PixelRect part);
    void Clear() noexcept { _parts.clear(); }
    const std::vector<PixelRect>& All() const noexcept { return _parts; }
    bool IsEmpty() const noexcept { return _parts.empty(); }
    int64_t Area() const noexcept;
    /// Returns the smallest rectangle that contains all parts.
    PixelRect Around() const noexcept;
    /// Returns true if the rectangle overlaps any of the parts.
    bool Touches(const PixelRect& part) const noexcept;

private:
    std::vector<PixelRect> _parts;
};

}
