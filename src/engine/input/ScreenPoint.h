#pragma once

#include <optional>

#include "engine/cameras/Camera.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

/// The ray under a point of the screen; without a camera, as for what lies over the whole screen, that of the pixel.
inline Ray RayAt(Vector2 screenPoint, const Camera* camera) {
    return camera ? camera->ScreenToRay(screenPoint) : Ray{screenPoint, {0, 0, 1}};
}

/// Where a ray meets the plane of a rectangle, in its own space.
std::optional<Vector2> LocalPoint(const RectTransform& rect, const Ray& ray);
inline std::optional<Vector2> LocalPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera) {
    return LocalPoint(rect, RayAt(screenPoint, camera));
}

}
