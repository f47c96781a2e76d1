#include "model/map/CohenSutherlandClipping.h"

namespace vantrel {

int32_t CohenSutherlandClipping::ComputeOutCode(const MapRectStruct& rect, MapPosStruct pos) noexcept {
    const int32_t horizontalCode = pos.X < rect.X1 ? Left : pos.X > rect.X2 ? Right : Inside;
    const int32_t verticalCode = pos.Y < rect.Y1 ? Bottom : pos.Y > rect.Y2 ? Top : Inside;
    return horizontalCode | verticalCode;
}

/// A line goes `length` cells along one axis and `otherLength` cells along the other axis. Returns how many cells it
/// has gone along the first axis after `otherOffset` cells along the other one.
static double Interpolate(int32_t length, int32_t otherOffset, int32_t otherLength) noexcept {
    return static_cast<double>(int64_t{otherOffset} * length) / otherLength;
}

/// Returns the cell where the path crosses the side `code` of the rectangle.
static MapPosStruct GetCrossing(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to, int32_t code) noexcept {
    using Clipping = CohenSutherlandClipping;
    const auto delta = to - from;
    // Fractions of a cell are cut off: at the top side after `from` is added, and at the other sides before. This is
    // intended, although it can shift the result by one cell.
    if (code & Clipping::Top)
        return {static_cast<int32_t>(from.X + Interpolate(delta.X, rect.Y2 - from.Y, delta.Y)), rect.Y2};
    if (code & Clipping::Bottom)
        return {from.X + static_cast<int32_t>(Interpolate(delta.X, rect.Y1 - from.Y, delta.Y)), rect.Y1};
    const int32_t x = code & Clipping::Right ? rect.X2 : rect.X1;
    return {x, from.Y + static_cast<int32_t>(Interpolate(delta.Y, x - from.X, delta.X))};
}

/// Returns true if the line touches the rectangle. Uses the Cohen-Sutherland algorithm: while an end of the line lies
/// outside the rectangle, the end is moved to the side that the line crosses.
bool CohenSutherlandClipping::Clip(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to) noexcept {
    const bool isEmpty = rect.X1 > rect.X2 || rect.Y1 > rect.Y2;
    if (isEmpty) return false;
    int32_t fromCode = ComputeOutCode(rect, from), toCode = ComputeOutCode(rect, to);
    while (fromCode != Inside || toCode != Inside) {
        const bool areBeyondOneSide = (fromCode & toCode) != 0;
        if (areBeyondOneSide) return false;
        if (fromCode != Inside) {
            from = GetCrossing(rect, from, to, fromCode);
            fromCode = ComputeOutCode(rect, from);
        } else {
            to = GetCrossing(rect, from, to, toCode);
            toCode = ComputeOutCode(rect, to);
        }
    }
    return true;
}

}
