#pragma once

#include "core/Vector3.h"

namespace vantrel {

/// A rotation. The coordinate system is left-handed and y points up. A positive yaw turns the positive z axis towards
/// the positive x axis.
struct Quaternion {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float x = 0, y = 0, z = 0, w = 1;

    /// Returns the rotation that turns first around the z axis, then around x, then around y. `angles` contains the
    /// angle for each axis, in degrees.
    static Quaternion Euler(Vector3 angles) noexcept;
    static Quaternion AngleAxis(float degrees, Vector3 axis) noexcept;
    /// Returns the rotation that turns the z axis in the direction `forward` and the y axis as far as possible in the
    /// direction `up`.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0}) noexcept;
    /// Returns a rotation between `from` and `to`. `part` is 0 for `from` and 1 for `to`.
    static Quaternion Slerp(Quaternion from, Quaternion to, float part) noexcept;

    /// Returns the angles in degrees. Each is at least 0 and less than 360.
    Vector3 EulerAngles() const noexcept;
    constexpr Quaternion Inverse() const noexcept { return {-x, -y, -z, w}; }
    Quaternion Normalized() const noexcept;

    /// The result applies b first, then a.
    friend constexpr Quaternion operator*(Quaternion a, Quaternion b) noexcept {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }
    friend constexpr Vector3 operator*(Quaternion q, Vector3 v) noexcept {
        const Vector3 u{q.x, q.y, q.z};
        const auto t = Vector3::Cross(u, v) * 2;
        return v + t * q.w + Vector3::Cross(u, t);
    }
    friend constexpr bool operator==(Quaternion a, Quaternion b) noexcept = default;
};

}
