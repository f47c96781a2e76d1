#pragma once

#include <cstdint>

#include "engine/math/Vector2.h"

namespace vantrel {

// The values of the parameter `axis` in the functions of layouts, for example `LayoutGroup::Place`.
constexpr int32_t HorizontalAxis = 0;
constexpr int32_t VerticalAxis = 1;

/// Returns the x part of the vector for the horizontal axis, and the y part for the vertical one.
constexpr float& AlongAxis(Vector2& vector, int32_t axis) noexcept {
    return axis == HorizontalAxis ? vector.x : vector.y;
}
constexpr float AlongAxis(const Vector2& vector, int32_t axis) noexcept {
    return axis == HorizontalAxis ? vector.x : vector.y;
}

}
