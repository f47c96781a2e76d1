#pragma once

#include <optional>

#include "core/Vector3.h"

namespace vantrel {

/// A line that starts at a point. The direction must have the length 1.
struct Ray {
    Vector3 origin, direction{0, 0, 1};

    constexpr Vector3 At(float distance) const noexcept { return origin + direction * distance; }
};

/// A plane. `normal` is perpendicular to the plane and must have the length 1. `distance` is the distance of the plane
/// from the point (0, 0, 0), measured along `normal`. For example, the normal (0, 1, 0) and the distance 5 describe the
/// horizontal plane at y = 5.
struct Plane {
    Vector3 normal{0, 1, 0};
    float distance = 0;

    static constexpr Plane Through(Vector3 point, Vector3 normal) noexcept {
        return {normal, Vector3::Dot(normal, point)};
    }
    /// Returns the distance from the start of the ray to the plane. Returns null if the ray doesn't hit the plane.
    constexpr std::optional<float> Hit(const Ray& ray) const noexcept {
        const float speed = Vector3::Dot(normal, ray.direction);
        if (speed > -1e-6f && speed < 1e-6f) return {};
        const float along = (distance - Vector3::Dot(normal, ray.origin)) / speed;
        return along >= 0 ? std::optional(along) : std::nullopt;
    }
};

}
