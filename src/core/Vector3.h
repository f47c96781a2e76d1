/*
 * Calculates with vectors of three floats, which are passed by value and never changed by an
 * operation.
 */
#pragma once

#include <cmath>

namespace vantrel {

struct TypeInfo;

/// A position or direction in a scene.
struct Vector3 {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float x = 0, y = 0, z = 0;

    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) noexcept { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) noexcept { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vector3 operator*(Vector3 a, float by) noexcept { return {a.x * by, a.y * by, a.z * by}; }
    // Compares exactly, without a tolerance, so results that differ only by rounding are unequal.
    friend constexpr bool operator==(Vector3 a, Vector3 b) noexcept = default;

    static constexpr float Dot(Vector3 a, Vector3 b) noexcept { return a.x * b.x + a.y * b.y + a.z * b.z; }
    // The order matters: (1, 0, 0) and (0, 1, 0) give (0, 0, 1), but swapped they give (0, 0, -1).
    static constexpr Vector3 Cross(Vector3 a, Vector3 b) noexcept {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    float Length() const noexcept { return std::sqrt(Dot(*this, *this)); }
    /// Returns the vector scaled to length 1. A vector that is almost zero becomes zero.
    Vector3 Normalized() const noexcept {
        const float length = Length();
        // The bound prevents a division by zero. For example, (0, 3, 4) has length 5 and becomes
        // about (0, 0.6, 0.8).
        return length > 1e-5f ? *this * (1 / length) : Vector3();
    }
};

}
