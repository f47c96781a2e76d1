#include "model/map/CohenSutherlandClipping.h"

namespace vantrel {

int32_t CohenSutherlandClipping::ComputeOutCode(const MapRectStruct& rect, MapPosStruct pos) noexcept {
    const int32_t horizontalCode = pos.X < rect.X1 ? Left : pos.X > rect.X2 ? Right : Inside;
    const int32_t verticalCode = pos.Y < rect.Y1 ? Bottom : pos.Y > rect.Y2 ? Top : Inside;
    return horizontalCode | verticalCode;
}

/// Returns how far a line has moved along one axis when it has moved `otherOffset` cells along the other axis. The
/// whole line moves `length` cells along the first axis and `otherLength` cells along the other one. For example,
/// Interpolate(6, 1, 3) is 2: a line that goes 6 cells to the right and 3 cells up is 2 cells to the right after 1 cell
/// up.
static double Interpolate(int32_t length, int32_t otherOffset, int32_t otherLength) noexcept {
    return static_cast<double>(int64_t{otherOffset} * length) / otherLength;
}

/// Returns the cell where the path crosses a side of the rectangle. `code` contains the bit of this side, for example
/// `Left`. If `code` has two bits, because `from` or `to` is beyond a corner, `Top` or `Bottom` comes first.
static MapPosStruct GetCrossing(const MapRectStruct& rect, MapPosStruct from, MapPosStruct to, int32_t code) noexcept {
    using Clipping = CohenSutherlandClipping;
    const auto delta = to - from;
    // The path can cross the side between two cells, so the fraction is cut off. At the top side this happens after
    // `from` is added, and at the other sides before. For example, 3 - 1.5 becomes 1 at the top side, and 2 at the
    // other sides. This difference is intended.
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
