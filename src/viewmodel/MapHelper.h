#pragma once

#include "base/List.h"
#include "core/settings/ProjectConfigurationObject.h"
#include "model/map/MapPos.h"

namespace vantrel {

/// What the world map's ground is like: a square that repeats in all directions.
class TilesMapDescriptor : public ProjectConfigurationObject<TilesMapDescriptor> {
    VANTREL_OBJECT(TilesMapDescriptor)
    int32_t Width = 0;
    /// A byte for each cell, column by column: its look, and in the highest bit whether something stands there.
    List<int32_t> PassabilityMap;

    /// Of a cell of the square.
    int32_t GetTileType(int32_t x, int32_t y) const { return At(x, y) & 0x7F; }
    bool ValiadatePoint(int32_t x, int32_t y) const { return (At(x, y) & 0x80) == 0; }

private:
    int32_t At(int32_t x, int32_t y) const;
};

/// Places on the world map.
class MapHelper {
public:
    /// Whether a base can be there, as far as the ground tells.
    static bool ValiadatePoint(MapPosStruct pos);
    /// The cell of the first square, from 0 up to `width`, that looks like this one.
    static MapPosStruct RestrictOnMap(MapPosStruct pos, int32_t width);

    // As the player reads it.
    static String GetDistanceString(double distance);
    static String GetDistanceString(MapPosStruct from, MapPosStruct to) {
        return GetDistanceString(from.DistanceTo(to));
    }
};

}
