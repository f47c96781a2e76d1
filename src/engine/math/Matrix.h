#pragma once

#include "engine/math/Quaternion.h"

namespace vantrel {

/// Converts points from one coordinate system to another. The fields are the new directions of the axes and the new
/// position of the origin.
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
    /// Returns the matrix that reverses this one. An axis with the scale 0 stays 0.
    Matrix Inverse() const noexcept;
};

}
