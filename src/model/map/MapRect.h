#pragma once

#include <cstdint>

#include "model/map/MapPos.h"

namespace vantrel {

struct MapRectStruct;

/// A rectangle of cells on the world map, as the server sends it. The cells at `X2` and `Y2` belong to the rectangle.
class MapRect : public Object {
    VANTREL_OBJECT(MapRect)
    int32_t X1 = 0;
    int32_t Y1 = 0;
    int32_t X2 = 0;
    int32_t Y2 = 0;

    MapRect() = default;
    MapRect(int32_t x1, int32_t y1, int32_t x2, int32_t y2) noexcept : X1(x1), Y1(y1), X2(x2), Y2(y2) {}

    void CopyFrom(const MapRect& other) noexcept;
    Ref<MapRect> Clone() const { return New<MapRect>(X1, Y1, X2, Y2); }
    /// Moves each side outward by this number of cells.
    void Expand(int32_t value) noexcept;
    void Reduce(int32_t value) noexcept { Expand(-value); }

    bool IsInside(int32_t x, int32_t y) const noexcept { return X1 <= x && x <= X2 && Y1 <= y && y <= Y2; }
    bool IsInside(MapPosStruct pos) const noexcept { return IsInside(pos.X, pos.Y); }
    bool IsInside(const MapRectStruct& rect) const noexcept;

    bool Equals(const Object& other) const override;
    /// The hash code is constant, because rectangles can change while they are keys of a dictionary.
    int32_t GetHashCode() const override { return 0; }
    String ToString() const override;
};

/// A rectangle of cells, for computations. Its constructor takes both X bounds before the Y bounds, unlike `MapRect`.
struct MapRectStruct {
    static constexpr bool IsPlainMemory = true;

    int32_t X1 = 0;
    int32_t X2 = 0;
    int32_t Y1 = 0;
    int32_t Y2 = 0;

    constexpr MapRectStruct() noexcept = default;
    constexpr MapRectStruct(int32_t x1, int32_t x2, int32_t y1, int32_t y2) noexcept : X1(x1), X2(x2), Y1(y1), Y2(y2) {}
    MapRectStruct(const MapRect& rect) noexcept : X1(rect.X1), X2(rect.X2), Y1(rect.Y1), Y2(rect.Y2) {}
    MapRectStruct(MapPosStruct center, int32_t size) noexcept : MapRectStruct(center, size, size) {}
    MapRectStruct(MapPosStruct center, int32_t width, int32_t height) noexcept;

    /// Width and height are one less than the number of cells, because `X2` and `Y2` belong to the rectangle.
    constexpr int32_t Width() const noexcept { return X2 - X1; }
    constexpr int32_t Height() const noexcept { return Y2 - Y1; }
    constexpr int32_t Square() const noexcept { return Height() * Width(); }
    constexpr MapPosStruct Center() const noexcept { return {(X1 + X2) / 2, (Y1 + Y2) / 2}; }

    constexpr bool Contains(MapPosStruct pos) const noexcept {
        return X1 <= pos.X && pos.X <= X2 && Y1 <= pos.Y && pos.Y <= Y2;
    }
    constexpr bool Contains(const MapRectStruct& rect) const noexcept {
        return Contains({rect.X1, rect.Y1}) && Contains({rect.X2, rect.Y2});
    }
    /// Returns true if a corner of `rect` is inside this rectangle. Use this function only for rectangles of equal
    /// size, because a larger `rect` can cover this rectangle without having a corner in it.
    constexpr bool Intersects(const MapRectStruct& rect) const noexcept {
        return Contains({rect.X1, rect.Y1}) || Contains({rect.X2, rect.Y2}) || Contains({rect.X1, rect.Y2}) ||
               Contains({rect.X2, rect.Y1});
    }
    /// Returns a rectangle that is larger by this number of cells on each side.
    constexpr MapRectStruct AddArea(int32_t width) const noexcept {
        return {X1 - width, X2 + width, Y1 - width, Y2 + width};
    }

    constexpr int32_t GetHashCode() const noexcept { return ((X1 * 397 ^ X2) * 397 ^ Y1) * 397 ^ Y2; }
    String ToString() const;

    friend constexpr bool operator==(const MapRectStruct& a, const MapRectStruct& b) noexcept = default;

    friend constexpr MapRectStruct operator*(const MapRectStruct& a, int32_t by) noexcept {
        return {a.X1 * by, a.X2 * by, a.Y1 * by, a.Y2 * by};
    }
    /// Moves the rectangle by this number of cells on both axes.
    friend constexpr MapRectStruct operator+(const MapRectStruct& a, int32_t by) noexcept {
        return {a.X1 + by, a.X2 + by, a.Y1 + by, a.Y2 + by};
    }
    friend constexpr MapRectStruct operator-(const MapRectStruct& a, int32_t by) noexcept { return a + -by; }
    /// The results are rounded to the nearest cell. Halves are rounded away from zero.
    friend MapRectStruct operator/(const MapRectStruct& a, int32_t by);
};

}
