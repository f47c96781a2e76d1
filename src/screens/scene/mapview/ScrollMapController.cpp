/*
 * Turns the camera's view into a rectangle of map cells and tells listeners when it changes. Drags
 * and rotations lead to `Refresh`, which recalculates the rectangle and the central cell. Zooming
 * and the end of a movement lead to `Settle`, which does the same and then also raises
 * `MapRectChanged`. `_rect` holds the latest area and `_settled` the one last reported by
 * `Settle`, so comparing them shows whether a report is still due.
 */
#include "screens/scene/mapview/ScrollMapController.h"

#include <cmath>

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUIScrollMapController, Component, FIELD(ViewCamera), FIELD(Scale), FIELD(Indent))

void UUIScrollMapController::WhenCreated() { ViewCamera->Init(); }

void UUIScrollMapController::WhenEnabled() {
    ViewCamera->OnCameraDrag.Subscribe(_onMove);
    ViewCamera->OnCameraZoom.Subscribe(_onSettled);
    ViewCamera->OnCameraDragFinished.Subscribe(_onSettled);
    ViewCamera->OnCameraMoveFinished.Subscribe(_onSettled);
    ViewCamera->OnCameraRotate.Subscribe(_onMove);
    // The camera may have moved while nothing was subscribed, so calculate and report the area at
    // once.
    Settle();
}

void UUIScrollMapController::WhenDisabled() {
    ViewCamera->OnCameraDrag.Unsubscribe(_onMove);
    ViewCamera->OnCameraZoom.Unsubscribe(_onSettled);
    ViewCamera->OnCameraDragFinished.Unsubscribe(_onSettled);
    ViewCamera->OnCameraMoveFinished.Unsubscribe(_onSettled);
    ViewCamera->OnCameraRotate.Unsubscribe(_onMove);
}

void UUIScrollMapController::EachFrame() {
    if (_aspect != ViewCamera->GetCamera()->Aspect()) Refresh();
    // Rotation only calls `Refresh`, and so does a new aspect ratio, so their final report comes
    // from here.
    if (!ViewCamera->IsDrag() && _settled != _rect) Settle();
}

Vector3 UUIScrollMapController::PointOf(MapPosStruct position) const noexcept {
    const auto scale = static_cast<float>(Scale);
    return {static_cast<float>(position.X) * scale, 0, static_cast<float>(position.Y) * scale};
}

/// Moves the camera to the middle of a cell. If the centre of the screen is already somewhere in this cell, the camera
/// stays where it is.
void UUIScrollMapController::SetCurrentPosition(MapPosStruct position) {
    constexpr Vector2 ScreenCentre{0.5f, 0.5f};
    if (position == CellAt(GroundAt(ScreenCentre))) return;
    ViewCamera->SetPosition(PointOf(position));
    Settle();
}

void UUIScrollMapController::SetMapRect(const MapRectStruct& rect) {
    if (rect == MapRectStruct()) return;
    const auto bounds = New<RectOffset>(rect.Y1 * Scale, rect.Y2 * Scale, rect.X1 * Scale, rect.X2 * Scale);
    ViewCamera->SetZoomConstraints(bounds, bounds);
}

Vector3 UUIScrollMapController::GroundAt(Vector2 viewport) const {
    const auto ray = ViewCamera->GetCamera()->ViewportToRay(viewport);
    // If the ray misses the ground, the result is the origin, which then counts as a visible point
    // in `Refresh`.
    const auto along = Plane().Hit(ray);
    return along ? ray.At(*along) : Vector3();
}

MapPosStruct UUIScrollMapController::CellAt(Vector3 point) const {
    // Cells are centred on multiples of `Scale`, so round instead of cutting off. With a scale of
    // 10, 17 and 24 both give cell 2.
    const auto cell = [this](float at) { return static_cast<int32_t>(std::nearbyint(at / static_cast<float>(Scale))); };
    return {cell(point.x), cell(point.z)};
}

/// Calculates which part of the map the camera shows, and reports changes.
void UUIScrollMapController::Refresh() {
    _aspect = ViewCamera->GetCamera()->Aspect();
    constexpr Vector2 ScreenCentre{0.5f, 0.5f};
    const auto middle = GroundAt(ScreenCentre);
    // The camera can be rotated, so the visible area isn't a rectangle on the map. Find the rectangle around it.
    auto least = middle, most = middle;
    for (const Vector2 corner : {Vector2{0, 0}, Vector2{0, 1}, Vector2{1, 1}, Vector2{1, 0}}) {
        const auto at = GroundAt(corner);
        least = {std::min(least.x, at.x), 0, std::min(least.z, at.z)};
        most = {std::max(most.x, at.x), 0, std::max(most.z, at.z)};
    }
    const auto from = CellAt(least), to = CellAt(most);
    const auto rect = MapRectStruct(from.X, to.X, from.Y, to.Y).AddArea(Indent);
    // Store the new area before raising the notice, so that listeners read it from `CurrentRect`.
    // `CurrentPosition` still returns the old cell at this point.
    const bool isOtherRect = std::exchange(_rect, rect) != rect;
    if (isOtherRect) RectChanged.Raise();
    const auto position = CellAt(middle);
    const bool isOtherPosition = std::exchange(_position, position) != position;
    if (isOtherPosition) PositionChanged.Raise();
}

// Raises `MapRectChanged` on every call, even if the area is the same as before.
void UUIScrollMapController::Settle() {
    Refresh();
    _settled = _rect;
    MapRectChanged.Raise();
}

}
