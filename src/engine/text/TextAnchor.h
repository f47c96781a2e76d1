#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The position of a text inside its rectangle, or of the children inside their layout group.
VANTREL_ENUM(TextAnchor, int32_t, UpperLeft = 0, UpperCenter = 1, UpperRight = 2, MiddleLeft = 3, MiddleCenter = 4,
    MiddleRight = 5, LowerLeft = 6, LowerCenter = 7, LowerRight = 8)

/// Returns the position of the anchor on one axis. `HorizontalAxis`: 0 for left, 0.5 for the middle and 1 for right.
/// `VerticalAxis`: 0 for the top, 0.5 for the middle and 1 for the bottom.
constexpr float PartOn(TextAnchor anchor, int32_t axis) noexcept {
    const auto place = static_cast<int32_t>(anchor);
    return static_cast<float>(axis == 0 ? place % 3 : place / 3) * 0.5f;
}

}
