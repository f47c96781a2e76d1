#pragma once

#include "model/map/MapRect.h"

namespace vantrel {

/// Returns which cells of the map an alliance city or a player's base (`Sector`) covers. Its position on the map is
/// only the cell in its centre. Don't use the functions for bases on old maps: there a base covers one cell instead of
/// 3 x 3.
class CityPositionExtensions {
public:
    /// Width and height of a city in cells. Returns 1 if the game has no alliance cities.
    static int32_t CitySize();
    static MapPosStruct GetMinCityPos(MapPosStruct desired) { return desired - (CitySize() - 1) / 2; }
    static MapRectStruct GetCityRect(MapPosStruct desired) { return Square(GetMinCityPos(desired), CitySize()); }

    static constexpr int32_t SectorSize = 3;
    static constexpr MapPosStruct GetMinSectorPos(MapPosStruct desired) noexcept { return desired - 1; }
    static constexpr MapRectStruct GetSectorRect(MapPosStruct desired) noexcept {
        return Square(GetMinSectorPos(desired), SectorSize);
    }

private:
    static constexpr MapRectStruct Square(MapPosStruct first, int32_t size) noexcept {
        return {first.X, first.X + size - 1, first.Y, first.Y + size - 1};
    }
};

}
