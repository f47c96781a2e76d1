#include "model/map/CohenSutherlandClipping.h"

namespace vantrel {

int32_t CohenSutherlandClipping::ComputeOutCode(const MapRectStruct& rect, MapPosStruct pos) noexcept {
    const int32_t horizontalCode = pos.X < rect.X1 ? Left : pos.X > rect.X2 ? Right : Inside;
    const int32_t verticalCode = pos.Y < rect.Y1 ? Bottom : pos.Y > rect.Y2 ? Top : Inside;
    return horizontalCode | verticalCode;
}

/// A line goes `length` cells to the right and `otherLength` cells up. Returns how far it has gone to the right after
/// `otherOffset` cells up. For example, a line that goes 6 cells to the right and 3 cells up has gone 2 cells to the
/// right after 1 cell up. To get the cells up instead, swap the two directions.
static double Interpolate(int32_t length, int32_t otherOffset, int32_t otherLength) noexcept {
    return static_cast<double>(int64_t{otherOffset} * length) / otherLength;
}

/// Returns the cell where the line from `from` to `to` crosses a side of the rectangle. `code` names this side, for
/// example `Left`. If an end of the line lies beyond a corner, `code` names two sides. Then the result is for `Top` or
/// `Bottom`.
static MapPosStruct GetCrossing(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to, int32_t code) noexcept {
    using Clipping = CohenSutherlandClipping;
    const auto delta = to - from;
    // The line can cross the side between two cells, but the result must be a whole cell, so the cast cuts off the
    // fraction. At the top side, it does this after the addition: 3 + -1.5 becomes 1. At the other sides, it does this
    // before: 3 + -1 is 2. Keep this difference, because it can decide whether a unit counts as inside an area of the
    // map.
    if (code & Clipping::Top)
        return {static_cast<int32_t>(from.X + Interpolate(delta.X, rect.Y2 - from.Y, delta.Y)), rect.Y2};
    if (code & Clipping::Bottom)
        return {from.X + static_cast<int32_t>(Interpolate(delta.X, rect.Y1 - from.Y, delta.Y)), rect.Y1};
    const int32_t x = code & Clipping::Right ? rect.X2 : rect.X1;
    return {x, from.Y + static_cast<int32_t>(Interpolate(delta.Y, x - from.X, delta.X))};
}

/// Uses the Cohen-Sutherland algorithm: while an end of the line lies outside the rectangle, the end is moved to the
/// side that the line crosses.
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
