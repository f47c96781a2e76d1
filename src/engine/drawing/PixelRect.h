#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace vantrel {

/// Whole pixels of a picture, counted from its lower left corner. `right` and `top` are the first ones outside.
struct PixelRect {
    int32_t left = 0, bottom = 0, right = 0, top = 0;

    constexpr bool IsEmpty() const noexcept { return left >= right || bottom >= top; }
    constexpr int64_t Area() const noexcept { return IsEmpty() ? 0 : int64_t{right - left} * (top - bottom); }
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

/// Some parts of a picture, of which none covers another. Those that lie close together become one.
class PixelParts {
public:
    PixelParts() = default;
    PixelParts(const PixelRect& part) { Add(part); }

    void Add(PixelRect part);
    void Clear() noexcept { _parts.clear(); }
    const std::vector<PixelRect>& All() const noexcept { return _parts; }
    bool IsEmpty() const noexcept { return _parts.empty(); }
    int64_t Area() const noexcept;
    /// The smallest around all.
    PixelRect Around() const noexcept;
    /// Whether it covers any of them.
    bool Touches(const PixelRect& part) const noexcept;

private:
    std::vector<PixelRect> _parts;
};

}
