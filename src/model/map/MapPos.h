#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

struct MapPosStruct;

/// The position of a cell on the world map, as the server sends it. Coordinates can be negative.
class MapPos : public Object {
    VANTREL_OBJECT(MapPos)
    int32_t X = 0;
    int32_t Y = 0;

    MapPos() = default;
    MapPos(int32_t x, int32_t y) noexcept : X(x), Y(y) {}

    Ref<MapPos> Clone() const { return New<MapPos>(X, Y); }
    /// Returns the distance in a straight line, in cells.
    double DistanceTo(const MapPos& target) const noexcept;

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override { return X * 397 ^ Y; }
    /// Returns the position as a text for the player.
    String ToString() const override;
};

/// The position of a cell, for computations. Careful: a null `MapPos` is converted to (0, 0), but comparing a null
/// `MapPos` with (0, 0) returns false.
struct MapPosStruct {
    static constexpr bool IsPlainMemory = true;

    int32_t X = 0;
    int32_t Y = 0;

    constexpr MapPosStruct() noexcept = default;
    constexpr MapPosStruct(int32_t x, int32_t y) noexcept : X(x), Y(y) {}
    MapPosStruct(const MapPos& pos) noexcept : X(pos.X), Y(pos.Y) {}
    /// Converts null to (0, 0).
    explicit MapPosStruct(const Ref<const MapPos>& pos) noexcept : X(pos ? pos->X : 0), Y(pos ? pos->Y : 0) {}

    double DistanceTo(MapPosStruct target) const noexcept;
    constexpr int32_t GetHashCode() const noexcept { return X * 397 ^ Y; }
    String ToString() const;

    friend constexpr bool operator==(MapPosStruct a, MapPosStruct b) noexcept = default;
    friend bool operator==(const Ref<const MapPos>& a, MapPosStruct b) noexcept { return a && MapPosStruct(*a) == b; }

    friend constexpr MapPosStruct operator+(MapPosStruct a, MapPosStruct b) noexcept { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr MapPosStruct operator-(MapPosStruct a, MapPosStruct b) noexcept { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr MapPosStruct operator+(MapPosStruct a, int32_t b) noexcept { return {a.X + b, a.Y + b}; }
    friend constexpr MapPosStruct operator-(MapPosStruct a, int32_t b) noexcept { return {a.X - b, a.Y - b}; }
    // The results are rounded toward zero.
    friend MapPosStruct operator*(MapPosStruct a, float by) noexcept;
    friend MapPosStruct operator/(MapPosStruct a, float by) noexcept;
};

/// A position with fractions of a cell, for objects that move.
struct MapPosStructFloat {
    static constexpr bool IsPlainMemory = true;

    float X = 0;
    float Y = 0;

    constexpr MapPosStructFloat() noexcept = default;
    constexpr MapPosStructFloat(float x, float y) noexcept : X(x), Y(y) {}
    constexpr MapPosStructFloat(MapPosStruct pos) noexcept
        : X(static_cast<float>(pos.X)), Y(static_cast<float>(pos.Y)) {}
    explicit MapPosStructFloat(const Ref<const MapPos>& pos) noexcept : MapPosStructFloat(MapPosStruct(pos)) {}

    /// Returns true if the positions differ by less than 0.000001.
    bool Equals(MapPosStructFloat other) const noexcept;
    String ToString() const;

    friend constexpr MapPosStructFloat operator+(MapPosStructFloat a, MapPosStructFloat b) noexcept {
        return {a.X + b.X, a.Y + b.Y};
    }
    friend constexpr MapPosStructFloat operator-(MapPosStructFloat a, MapPosStructFloat b) noexcept {
        return {a.X - b.X, a.Y - b.Y};
    }
    /// Careful: a multiplication rounds the result toward zero to whole cells, but a division keeps the fractions. For
    /// example, (1.5, 0) * 1 is (1, 0), and (1.5, 0) / 1 is (1.5, 0).
    friend MapPosStructFloat operator*(MapPosStructFloat a, float by) noexcept;
    friend constexpr MapPosStructFloat operator/(MapPosStructFloat a, float by) noexcept {
        return {a.X / by, a.Y / by};
    }
};

}
