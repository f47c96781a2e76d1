#pragma once

#include <optional>

#include "engine/cameras/Camera.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

/// Returns the ray that hits everything that is shown at this point of the screen. `camera` is the camera that shows
/// it. A canvas that is drawn without a camera uses the pixels of the screen as its coordinates, so its ray starts at
/// `screenPoint` itself.
inline Ray RayAt(Vector2 screenPoint, const Camera* camera) {
    return camera ? camera->ScreenToRay(screenPoint) : Ray{screenPoint, {0, 0, 1}};
}

/// Returns the point where the ray hits the plane of the rectangle, in the rectangle's coordinates. Returns nothing if
/// the ray doesn't meet the plane.
std::optional<Vector2> LocalPoint(const RectTransform& rect, const Ray& ray);
inline std::optional<Vector2> LocalPoint(const RectTransform& rect, Vector2 screenPoint, const Camera* camera) {
    return LocalPoint(rect, RayAt(screenPoint, camera));
}

}
