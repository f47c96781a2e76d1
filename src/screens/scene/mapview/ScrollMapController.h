#pragma once

#include "model/map/MapRect.h"
#include "view/fx/UniversalCamera3D.h"

namespace vantrel {

/// Calculates which part of the map a camera shows, and moves the camera to a cell. The ground is the plane y = 0. The
/// position of a cell in the scene is its coordinates multiplied by `Scale`.
class UUIScrollMapController : public Component {
    VANTREL_OBJECT(UUIScrollMapController)
public:
    Link<UniversalCamera3D> ViewCamera;
    /// The size of a cell in units of the scene.
    int32_t Scale = 10;
    /// The number of additional cells around the visible area that are also loaded.
    int32_t Indent = 2;

    /// Sent when the visible area has changed and the camera has stopped.
    Notice<> MapRectChanged;
    /// Sent each time the visible cells change, also while the player is dragging the map.
    Notice<> RectChanged;
    /// Sent when another cell is in the centre of the screen.
    Notice<> PositionChanged;

    const MapRectStruct& CurrentRect() const noexcept { return _rect; }
    MapPosStruct CurrentPosition() const noexcept { return _position; }
    void SetCurrentPosition(MapPosStruct position);
    /// Returns the centre of a cell in the scene.
    Vector3 PointOf(MapPosStruct position) const noexcept;
    /// Limits the camera to an area. Until the size of the map is known, the camera isn't limited.
    void SetMapRect(const MapRectStruct& rect);

private:
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    /// Checks the visible area in each frame, because it also changes when the window is resized or the camera rotates.
    void EachFrame() override;
    void Refresh();
    void Settle();
    /// Returns the point on the ground that is visible at a point of the screen. The screen reaches from (0, 0) to (1,
    /// 1).
    Vector3 GroundAt(Vector2 viewport) const;
    MapPosStruct CellAt(Vector3 point) const;

    MapPosStruct _position;
    MapRectStruct _rect, _settled;
    float _aspect = 0;
    const Action<> _onMove{this, &UUIScrollMapController::Refresh};
    const Action<> _onSettled{this, &UUIScrollMapController::Settle};
};

}
