/*
 * Computes the opposite corner, the center and the point test from one corner and a size on each
 * call.
 */
#pragma once

#include "engine/math/Vector2.h"

namespace vantrel {

/// A rectangle whose sides are horizontal and vertical. (x, y) is the lower left corner.
struct Rect {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float x = 0, y = 0, width = 0, height = 0;

    constexpr Vector2 Min() const noexcept { return {x, y}; }
    constexpr Vector2 Max() const noexcept { return {x + width, y + height}; }
    constexpr Vector2 Size() const noexcept { return {width, height}; }
    constexpr Vector2 Center() const noexcept { return {x + width / 2, y + height / 2}; }
    // The left and lower edges are inside, the right and upper ones aren't. With x = 0 and width =
    // 10, 0 is inside and 10 isn't.
    constexpr bool Contains(Vector2 point) const noexcept {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    friend constexpr bool operator==(const Rect& a, const Rect& b) noexcept = default;
};

}
