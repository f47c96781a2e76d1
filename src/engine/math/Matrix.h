#pragma once

#include "engine/math/Quaternion.h"

namespace vantrel {

/// Converts points from one coordinate system to another, for example from a node to the world. `origin` is the result
/// for the point (0, 0, 0). `x`, `y` and `z` are the results for the directions (1, 0, 0), (0, 1, 0) and (0, 0, 1).
struct Matrix {
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    static constexpr Matrix Of(Vector3 position, Quaternion rotation, Vector3 scale) noexcept {
        return {rotation * Vector3{scale.x, 0, 0}, rotation * Vector3{0, scale.y, 0}, rotation * Vector3{0, 0, scale.z},
                position};
    }
    constexpr Vector3 Point(Vector3 v) const noexcept { return Direction(v) + origin; }
    constexpr Vector3 Direction(Vector3 v) const noexcept { return x * v.x + y * v.y + z * v.z; }
    /// The result applies b first, then a.
    friend constexpr Matrix operator*(const Matrix& a, const Matrix& b) noexcept {
        return {a.Direction(b.x), a.Direction(b.y), a.Direction(b.z), a.Point(b.origin)};
    }
    /// Returns the matrix that converts in the opposite direction. If this matrix scales an axis to 0, its old length
    /// is lost. So the result scales this axis to 0 too.
    Matrix Inverse() const noexcept;
};

}
