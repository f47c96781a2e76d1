#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

struct MapPosStruct;

/// A cell of the world map, as records hold it. The map has no bounds.
class MapPos : public Object {
    VANTREL_OBJECT(MapPos)
    int32_t X = 0;
    int32_t Y = 0;

    MapPos() = default;
    MapPos(int32_t x, int32_t y) noexcept : X(x), Y(y) {}

    Ref<MapPos> Clone() const { return New<MapPos>(X, Y); }
    /// As the crow flies, in cells.
    double DistanceTo(const MapPos& target) const noexcept;

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override { return X * 397 ^ Y; }
    /// As the player reads it.
    String ToString() const override;
};

/// A cell to compute with. An absent `MapPos` equals none.
struct MapPosStruct {
    static constexpr bool IsPlainMemory = true;

    int32_t X = 0;
    int32_t Y = 0;

    constexpr MapPosStruct() noexcept = default;
    constexpr MapPosStruct(int32_t x, int32_t y) noexcept : X(x), Y(y) {}
    MapPosStruct(const MapPos& pos) noexcept : X(pos.X), Y(pos.Y) {}
    /// (0, 0) for an absent one.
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
    // Cut toward zero.
    friend MapPosStruct operator*(MapPosStruct a, float by) noexcept;
    friend MapPosStruct operator/(MapPosStruct a, float by) noexcept;
};

/// A place between cells, of what moves.
struct MapPosStructFloat {
    static constexpr bool IsPlainMemory = true;

    float X = 0;
    float Y = 0;

    constexpr MapPosStructFloat() noexcept = default;
    constexpr MapPosStructFloat(float x, float y) noexcept : X(x), Y(y) {}
    constexpr MapPosStructFloat(MapPosStruct pos) noexcept
        : X(static_cast<float>(pos.X)), Y(static_cast<float>(pos.Y)) {}
    explicit MapPosStructFloat(const Ref<const MapPos>& pos) noexcept : MapPosStructFloat(MapPosStruct(pos)) {}

    /// Less than a millionth apart.
    bool Equals(MapPosStructFloat other) const noexcept;
    String ToString() const;

    friend constexpr MapPosStructFloat operator+(MapPosStructFloat a, MapPosStructFloat b) noexcept {
        return {a.X + b.X, a.Y + b.Y};
    }
    friend constexpr MapPosStructFloat operator-(MapPosStructFloat a, MapPosStructFloat b) noexcept {
        return {a.X - b.X, a.Y - b.Y};
    }
    /// Gives whole numbers, cut toward zero; dividing doesn't.
    friend MapPosStructFloat operator*(MapPosStructFloat a, float by) noexcept;
    friend constexpr MapPosStructFloat operator/(MapPosStructFloat a, float by) noexcept {
        return {a.X / by, a.Y / by};
    }
};

}
