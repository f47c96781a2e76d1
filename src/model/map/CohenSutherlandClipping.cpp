#include "model/map/CohenSutherlandClipping.h"

namespace vantrel {

int32_t CohenSutherlandClipping::ComputeOutCode(const MapRectStruct& rect, MapPosStruct pos) noexcept {
    const int32_t across = pos.X < rect.X1 ? Left : pos.X > rect.X2 ? Right : Inside;
    const int32_t along = pos.Y < rect.Y1 ? Bottom : pos.Y > rect.Y2 ? Top : Inside;
    return across | along;
}

/// Returns how far a line of this `length` has moved on one axis after it has moved `way` of `whole` cells on the
/// other.
static double PartOf(int32_t length, int32_t way, int32_t whole) noexcept {
    return static_cast<double>(int64_t{way} * length) / whole;
}

/// Returns the cell where the path crosses the side of the rectangle that `code` names.
static MapPosStruct Cross(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to, int32_t code) noexcept {
    using Clipping = CohenSutherlandClipping;
    const auto way = to - from;
    if (code & Clipping::Top)
        return {static_cast<int32_t>(from.X + PartOf(way.X, rect.Y2 - from.Y, way.Y)), rect.Y2};
    if (code & Clipping::Bottom)
        return {from.X + static_cast<int32_t>(PartOf(way.X, rect.Y1 - from.Y, way.Y)), rect.Y1};
    const int32_t x = code & Clipping::Right ? rect.X2 : rect.X1;
    return {x, from.Y + static_cast<int32_t>(PartOf(way.Y, x - from.X, way.X))};
}

bool CohenSutherlandClipping::Clip(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to) noexcept {
    if (rect.X1 > rect.X2 || rect.Y1 > rect.Y2) return false;
    int32_t fromCode = ComputeOutCode(rect, from), toCode = ComputeOutCode(rect, to);
    while (fromCode | toCode) {
        if (fromCode & toCode) return false;  // both cells lie beyond one side of the rectangle
        if (fromCode) {
            from = Cross(rect, from, to, fromCode);
            fromCode = ComputeOutCode(rect, from);
        } else {
            to = Cross(rect, from, to, toCode);
            toCode = ComputeOutCode(rect, to);
        }
    }
    return true;
}

}
