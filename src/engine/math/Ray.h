#pragma once

#include <optional>

#include "core/Vector3.h"

namespace vantrel {

/// From a point into a direction of length 1.
struct Ray {
    Vector3 origin, direction{0, 0, 1};

    constexpr Vector3 At(float distance) const noexcept { return origin + direction * distance; }
};

/// All points p with Dot(normal, p) = `distance`; `normal` has length 1.
struct Plane {
    Vector3 normal{0, 1, 0};
    float distance = 0;

    static constexpr Plane Through(Vector3 point, Vector3 normal) noexcept {
        return {normal, Vector3::Dot(normal, point)};
    }
    /// How far along the ray it lies. None when the ray runs beside it or away from it.
    constexpr std::optional<float> Hit(const Ray& ray) const noexcept {
        const float speed = Vector3::Dot(normal, ray.direction);
        if (speed > -1e-6f && speed < 1e-6f) return {};
        const float along = (distance - Vector3::Dot(normal, ray.origin)) / speed;
        return along >= 0 ? std::optional(along) : std::nullopt;
    }
};

}
