/*
 * Implements rectangles of cells with inclusive bounds. `MapRect` hands containment, equality and
 * text to `MapRectStruct`. That type takes its bounds in the order X1, X2, Y1, Y2, and the braced
 * lists here depend on it.
 */
#include "model/map/MapRect.h"

#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"

namespace vantrel {

VANTREL_TYPE(MapRect, Object,
    FIELD(X1, "x"),
    FIELD(Y1, "y"),
    FIELD(X2, "v"),
    FIELD(Y2, "u"))

void MapRect::CopyFrom(const MapRect& other) noexcept {
    X1 = other.X1;
    Y1 = other.Y1;
    X2 = other.X2;
    Y2 = other.Y2;
}

// A negative value shrinks the rectangle. If 0 to 4 is reduced by 3, it becomes 3 to 1, which
// contains no cell.
void MapRect::Expand(int32_t value) noexcept {
    X1 -= value;
    Y1 -= value;
    X2 += value;
    Y2 += value;
}

bool MapRect::IsInside(const MapRectStruct& rect) const noexcept { return MapRectStruct(*this).Contains(rect); }

bool MapRect::Equals(const Object& other) const {
    return &other.GetType() == &ThisType && MapRectStruct(*this) == MapRectStruct(static_cast<const MapRect&>(other));
}

String MapRect::ToString() const { return MapRectStruct(*this).ToString(); }

MapRectStruct::MapRectStruct(MapPosStruct center, int32_t width, int32_t height) noexcept {
    // Both sides are moved by the same half, so with the center at 10, widths 4 and 5 both give 8
    // to 12.
    const int32_t halfWidth = FloorDivide(width, 2), halfHeight = FloorDivide(height, 2);
    *this = {center.X - halfWidth, center.X + halfWidth, center.Y - halfHeight, center.Y + halfHeight};
}

String MapRectStruct::ToString() const {
    return Format("[{{X1: {0}, Y1: {1}}}, {{X2: {2}, Y2: {3}}}]", X1, Y1, X2, Y2);
}

MapRectStruct operator/(const MapRectStruct& a, int32_t by) {
    const auto divided = [by](int32_t bound) {
        return ToInt32(RoundHalfAwayFromZero(static_cast<double>(bound) / by));
    };
    return {divided(a.X1), divided(a.X2), divided(a.Y1), divided(a.Y2)};
}

}
