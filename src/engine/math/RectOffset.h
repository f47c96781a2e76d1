#pragma once

#include "base/Object.h"

namespace vantrel {

/// Four numbers, one for each side of a rectangle. For example, the empty space between the sides of a `LayoutGroup`
/// and its content.
class RectOffset : public Object {
    VANTREL_OBJECT(RectOffset)
public:
    int32_t Left = 0;
    int32_t Right = 0;
    int32_t Top = 0;
    int32_t Bottom = 0;

    RectOffset() = default;
    RectOffset(int32_t left, int32_t right, int32_t top, int32_t bottom)
        : Left(left), Right(right), Top(top), Bottom(bottom) {}

    int32_t Horizontal() const noexcept { return Left + Right; }
    int32_t Vertical() const noexcept { return Top + Bottom; }
    bool Equals(const Object& other) const override;
};

}
