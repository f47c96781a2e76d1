#pragma once

#include "core/Vector3.h"

namespace vantrel {

/// A rotation. Axes are left-handed with y up: a positive yaw turns +z towards +x.
struct Quaternion {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float x = 0, y = 0, z = 0, w = 1;

    /// Degrees: first about z, then x, then y.
    static Quaternion Euler(Vector3 angles) noexcept;
    static Quaternion AngleAxis(float degrees, Vector3 axis) noexcept;
    /// Turns +z to `forward` and +y as far as can be to `up`.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0}) noexcept;
    /// The short way round, for `part` from 0 to 1.
    static Quaternion Slerp(Quaternion from, Quaternion to, float part) noexcept;

    /// From 0 up to 360.
    Vector3 EulerAngles() const noexcept;
    constexpr Quaternion Inverse() const noexcept { return {-x, -y, -z, w}; }
    Quaternion Normalized() const noexcept;

    /// First b, then a.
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
