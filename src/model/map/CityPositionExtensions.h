#pragma once

#include "model/map/MapRect.h"

namespace vantrel {

/// The cells that an alliance's city or, on the second version of the map, a base takes. Both are placed by the cell in
/// their middle.
class CityPositionExtensions {
public:
    /// Cells across a city; 1 without cities.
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
