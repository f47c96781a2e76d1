#pragma once

#include "engine/math/Quaternion.h"

namespace vantrel {

/// Takes points from one space to another: where the axes and the origin go.
struct Matrix {
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    static constexpr Matrix Of(Vector3 position, Quaternion rotation, Vector3 scale) noexcept {
        return {rotation * Vector3{scale.x, 0, 0}, rotation * Vector3{0, scale.y, 0}, rotation * Vector3{0, 0, scale.z},
                position};
    }
    constexpr Vector3 Point(Vector3 v) const noexcept { return Direction(v) + origin; }
    constexpr Vector3 Direction(Vector3 v) const noexcept { return x * v.x + y * v.y + z * v.z; }
    /// First b, then a.
    friend constexpr Matrix operator*(const Matrix& a, const Matrix& b) noexcept {
        return {a.Direction(b.x), a.Direction(b.y), a.Direction(b.z), a.Point(b.origin)};
    }
    /// An axis that is scaled to nothing leads back to nothing.
    Matrix Inverse() const noexcept;
};

}
