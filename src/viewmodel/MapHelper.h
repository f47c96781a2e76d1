#pragma once

#include "base/List.h"
#include "core/settings/ProjectConfigurationObject.h"
#include "model/map/MapPos.h"

namespace vantrel {

/// The ground of the world map. It is a square of cells that repeats in all directions.
class TilesMapDescriptor : public ProjectConfigurationObject<TilesMapDescriptor> {
    VANTREL_OBJECT(TilesMapDescriptor)
    int32_t Width = 0;
    /// One byte per cell, column by column. The lower 7 bits are the look of the cell. The highest bit is set if the
    /// cell is blocked.
    List<int32_t> PassabilityMap;

    /// Returns the look of a cell. `x` and `y` are the column and the row of the cell in the square.
    int32_t GetTileType(int32_t x, int32_t y) const { return At(x, y) & 0x7F; }
    bool ValidatePoint(int32_t x, int32_t y) const { return (At(x, y) & 0x80) == 0; }

private:
    int32_t At(int32_t x, int32_t y) const;
};

/// Functions for places on the world map.
class MapHelper {
public:
    /// Returns true if the ground allows a base at this place.
    static bool ValidatePoint(MapPosStruct pos);
    /// Converts a position on the world map to a cell of the ground. The ground is a square that repeats in all
    /// directions, and `width` is its width.
    static MapPosStruct RestrictOnMap(MapPosStruct pos, int32_t width);

    // GetDistanceString() returns a distance as text for the player.
    static String GetDistanceString(double distance);
    static String GetDistanceString(MapPosStruct from, MapPosStruct to) {
        return GetDistanceString(from.DistanceTo(to));
    }
};

}
