#pragma once

#include "model/map/MapRect.h"
#include "view/fx/UniversalCamera3D.h"

namespace vantrel {

/// Tells which part of the map a camera shows, and leads it to a cell. The ground is the plane y = 0; a cell's place on
/// it is its coordinates times the scale.
class UUIScrollMapController : public Component {
    VANTREL_OBJECT(UUIScrollMapController)
public:
    Link<UniversalCamera3D> ViewCamera;
    /// Units of the scene for a cell.
    int32_t Scale = 10;
    /// By how many cells more than what is seen is wanted.
    int32_t Indent = 2;

    /// What is seen, once it stays so for the moment: after a drag, a zoom or a jump.
    Notice<> MapRectChanged;
    /// Other cells are seen, maybe in the middle of a drag.
    Notice<> RectChanged;
    /// Its middle is another cell.
    Notice<> PositionChanged;

    const MapRectStruct& CurrentRect() const noexcept { return _rect; }
    MapPosStruct CurrentPosition() const noexcept { return _position; }
    void SetCurrentPosition(MapPosStruct position);
    /// Of a cell's middle, in the scene.
    Vector3 PointOf(MapPosStruct position) const noexcept;
    /// How far the camera may go; all of the map as long as that isn't known.
    void SetMapRect(const MapRectStruct& rect);

private:
    void WhenCreated() override;
    void WhenEnabled() override;
    void WhenDisabled() override;
    /// Not only drags change what is seen: the window may become wider, and the camera turn or glide on.
    void EachFrame() override;
    void Refresh();
    void Settle();
    /// Where the player sees the ground at a point of the screen, from (0, 0) to (1, 1).
    Vector3 GroundAt(Vector2 viewport) const;
    MapPosStruct CellAt(Vector3 point) const;

    MapPosStruct _position;
    MapRectStruct _rect, _settled;
    float _aspect = 0;
    const Action<> _onMove{this, &UUIScrollMapController::Refresh};
    const Action<> _onSettled{this, &UUIScrollMapController::Settle};
};

}
