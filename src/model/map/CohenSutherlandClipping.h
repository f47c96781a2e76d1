#pragma once

#include "model/map/MapRect.h"

namespace vantrel {

/// Checks whether the straight path of a unit crosses a rectangle of the map. Uses the Cohen-Sutherland algorithm with
/// integer coordinates.
class CohenSutherlandClipping {
public:
    // Each bit has the name of a side, and means that a cell lies outside the rectangle on that side. 0 means that the
    // cell is inside.
    static constexpr int32_t Inside = 0;
    static constexpr int32_t Left = 1;
    static constexpr int32_t Right = 2;
    static constexpr int32_t Bottom = 4;
    static constexpr int32_t Top = 8;

    static int32_t ComputeOutCode(const MapRectStruct& rect, MapPosStruct pos) noexcept;
    /// Returns true if the path between the two cells touches the rectangle.
    static bool Clip(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to) noexcept;
};

}
