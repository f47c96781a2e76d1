#include "engine/cameras/Camera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Register.h"
#include "engine/FrameStep.h"
#include "engine/device/Screen.h"
#include "engine/drawing/Drawing.h"
#include "engine/graphics/Graphic.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Camera, Component,
    FIELD(Depth),
    FIELD(Viewport),
    FIELD(IsOrthographic),
    FIELD(OrthographicSize),
    FIELD(FieldOfView),
    FIELD(NearClip),
    FIELD(FarClip),
    FIELD(LayerMask),
    FIELD(Background),
    FIELD(Target),
    FIELD(_aspect, "Aspect"))

namespace {

/// The active cameras in the order in which they were enabled.
std::vector<Camera*>& ActiveCameras() {
    static auto& active = *new std::vector<Camera*>();
    return active;
}

}

VANTREL_FRAME_STEP(Reset, [] { ActiveCameras().clear(); })

void Camera::WhenEnabled() { ActiveCameras().push_back(this); }
void Camera::WhenDisabled() { std::erase(ActiveCameras(), this); }

std::vector<Camera*> Camera::AllActive() {
    auto sorted = ActiveCameras();
    std::ranges::stable_sort(sorted, {}, &Camera::Depth);
    return sorted;
}

Link<Camera> Camera::Main() {
    for (auto* camera : ActiveCameras())
        if (camera->Node()->Tag() == "MainCamera") return camera;
    return nullptr;
}

void Camera::Render() const {
    const auto drawing = Drawing::Current();
    if (!drawing) return;
    // A frame updates the layout and the meshes just before the cameras draw. But Render() can be called at any time,
    // when they may be outdated, so update them now.
    Layout::RebuildMarked();
    MeshQueue::MakeAll();
    drawing->Draw(*this);
}

Rect Camera::PixelRect() const noexcept {
    const auto* target = Target.Get();
    const auto width = static_cast<float>(target ? target->Width() : Screen::Width());
    const auto height = static_cast<float>(target ? target->Height() : Screen::Height());
    // Cut off the part of the viewport outside the screen, because it isn't drawn and can't be touched.
    const auto visiblePart = [](float from, float size, float pixels) {
        const float begin = std::clamp(from, 0.0f, 1.0f), end = std::clamp(from + size, 0.0f, 1.0f);
        return std::pair(begin * pixels, std::max(end - begin, 0.0f) * pixels);
    };
    const auto [x, visibleWidth] = visiblePart(Viewport.x, Viewport.width, width);
    const auto [y, visibleHeight] = visiblePart(Viewport.y, Viewport.height, height);
    return {x, y, visibleWidth, visibleHeight};
}

float Camera::Aspect() const noexcept {
    if (_aspect > 0) return _aspect;
    const auto rect = PixelRect();
    return rect.height > 0 ? rect.width / rect.height : 1;
}

Vector2 Camera::HalfExtent(float distance) const noexcept {
    const float height =
        IsOrthographic ? OrthographicSize : std::tan(FieldOfView * std::numbers::pi_v<float> / 360) * distance;
    return {height * Aspect(), height};
}

// The scale of the node doesn't affect the camera.

Vector3 Camera::WorldToViewport(Vector3 point) const noexcept {
    const auto& placement = *Node()->Transform();
    const auto local = placement.Rotation().Inverse() * (point - placement.Position());
    const auto half = HalfExtent(local.z);
    // `local` is measured from the centre of the picture: the visible area goes from `-half` to `half`. In the
    // viewport, it goes from 0 to 1.
    const auto part = [](float value, float half) { return half == 0 ? 0.5f : value / half * 0.5f + 0.5f; };
    return {part(local.x, half.x), part(local.y, half.y), local.z};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const noexcept {
    const auto& placement = *Node()->Transform();
    const auto half = HalfExtent(point.z);
    const Vector3 local{(point.x * 2 - 1) * half.x, (point.y * 2 - 1) * half.y, point.z};
    return placement.Position() + placement.Rotation() * local;
}

Vector3 Camera::ViewportToScreen(Vector3 point) const noexcept {
    const auto rect = PixelRect();
    return {rect.x + point.x * rect.width, rect.y + point.y * rect.height, point.z};
}

Vector3 Camera::ScreenToViewport(Vector3 point) const noexcept {
    const auto rect = PixelRect();
    const auto part = [](float value, float size) { return size == 0 ? 0 : value / size; };
    return {part(point.x - rect.x, rect.width), part(point.y - rect.y, rect.height), point.z};
}

Ray Camera::ViewportToRay(Vector2 point) const noexcept {
    const auto origin = ViewportToWorld({point.x, point.y, NearClip});
    if (IsOrthographic) return {origin, Node()->Transform()->Forward()};
    // In perspective, each point of the viewport has a ray with another direction. To find the direction, take a second
    // point of the ray, which is further away from the camera by 1.
    return {origin, (ViewportToWorld({point.x, point.y, NearClip + 1}) - origin).Normalized()};
}

}
