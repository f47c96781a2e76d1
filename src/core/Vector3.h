#pragma once

#include <cmath>

namespace vantrel {

/// A place or direction in a scene.
struct Vector3 {
    static constexpr bool IsPlainMemory = true;

    float x = 0, y = 0, z = 0;

    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) noexcept { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) noexcept { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vector3 operator*(Vector3 a, float by) noexcept { return {a.x * by, a.y * by, a.z * by}; }
    friend constexpr bool operator==(Vector3 a, Vector3 b) noexcept = default;

    static constexpr float Dot(Vector3 a, Vector3 b) noexcept { return a.x * b.x + a.y * b.y + a.z * b.z; }
    float Length() const noexcept { return std::sqrt(Dot(*this, *this)); }
};

}
