#pragma once

#include <cmath>

#include "core/Vector3.h"

namespace vantrel {

/// A position, a direction or a size in two dimensions.
struct Vector2 {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float x = 0, y = 0;

    friend constexpr Vector2 operator+(Vector2 a, Vector2 b) noexcept { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2 operator-(Vector2 a, Vector2 b) noexcept { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vector2 operator*(Vector2 a, float by) noexcept { return {a.x * by, a.y * by}; }
    /// Returns the vector (a.x * b.x, a.y * b.y). For example, this scales a size differently in each direction.
    friend constexpr Vector2 operator*(Vector2 a, Vector2 b) noexcept { return {a.x * b.x, a.y * b.y}; }
    friend constexpr bool operator==(Vector2 a, Vector2 b) noexcept = default;
    constexpr operator Vector3() const noexcept { return {x, y, 0}; }

    static constexpr Vector2 Of(Vector3 v) noexcept { return {v.x, v.y}; }
    static constexpr float Dot(Vector2 a, Vector2 b) noexcept { return a.x * b.x + a.y * b.y; }
    float Length() const noexcept { return std::sqrt(Dot(*this, *this)); }
};

}
