#include "viewmodel/MapHelper.h"

#include <cmath>

#include "base/Register.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(TilesMapDescriptor, Object, FIELD(Width), FIELD(PassabilityMap))

int32_t TilesMapDescriptor::At(int32_t x, int32_t y) const {
    // The map is stored column by column.
    const int32_t index = x * Width + y;
    return PassabilityMap && index < PassabilityMap.Count() ? PassabilityMap[index] : 0;
}

bool MapHelper::ValidatePoint(MapPosStruct pos) {
    const auto tiles = TilesMapDescriptor::Instance();
    // If the game has no data about the ground, every position is valid.
    if (!tiles || tiles->Width <= 0) return true;
    const auto cell = RestrictOnMap(pos, tiles->Width);
    return tiles->ValidatePoint(cell.X, cell.Y);
}

MapPosStruct MapHelper::RestrictOnMap(MapPosStruct pos, int32_t width) {
    // The map has no edges, so the last column follows to the left of the first one. `%` can return a negative number.
    const auto restrict = [=](int32_t at) { return (at % width + width) % width; };
    return {restrict(pos.X), restrict(pos.Y)};
}

/// Returns a text such as "4.5 km", "120 km" or "1.2K km". Distances below 100 km and those from 1000 km have one
/// decimal place.
String MapHelper::GetDistanceString(double distance) {
    if (distance >= 1000) {
        const double thousands = static_cast<float>(std::floor(distance)) / 1000;
        return Localized("forms-globalMap-goHomeButton-1000kilometers", std::nearbyint(thousands * 10) / 10);
    }
    return Localized("forms-globalMap-goHomeButton-kilometers",
                     distance < 100 ? std::floor(distance * 10) / 10 : std::floor(distance));
}

}
