#pragma once

#include "model/map/MapRect.h"

namespace vantrel {

/// Tells which marches cross a part of the map. It reckons in whole cells.
class CohenSutherlandClipping {
public:
    // Where a cell lies outside.
    static constexpr int32_t Inside = 0;
    static constexpr int32_t Left = 1;
    static constexpr int32_t Right = 2;
    static constexpr int32_t Bottom = 4;
    static constexpr int32_t Top = 8;

    static int32_t ComputeOutCode(const MapRectStruct& rect, MapPosStruct pos) noexcept;
    /// Whether the way from one cell to the other touches the rectangle.
    static bool Clip(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to) noexcept;
};

}
