#include "screens/scene/mapview/MapWaves.h"

#include "base/Register.h"
#include "engine/math/Lerp.h"
#include "system/Random.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(MapWaves, Drift, nullptr, FIELD(Ground))

/// Returns a random point in the middle of a river or in a lake.
std::optional<Vector3> MapWaves::FindStart() {
    const auto& map = *Ground->Controller;
    const auto seen = map.CurrentRect().AddArea(-map.Indent);
    std::vector<MapPosStruct> water;
    for (int32_t x = seen.X1; x <= seen.X2; ++x)
        for (int32_t y = seen.Y1; y <= seen.Y2; ++y)
            if (Ground->IsWater({x, y})) water.emplace_back(x, y);
    if (water.empty()) return {};
    const auto cell = water[static_cast<size_t>(System::Random().Next(static_cast<int32_t>(water.size())))];
    // A river crosses the edges of the cell in their middle. In the cell, it turns towards all of these points.
    const auto centre = map.PointOf(cell);
    std::vector<Vector3> crossings;
    Vector3 middle = centre;
    for (const auto way : Ground->Neighbours) {
        if (Ground->TileAt(cell + way) != Ground->TileAt(cell)) continue;
        const auto toNeighbour = map.PointOf(cell + way) - centre;
        crossings.push_back(centre + toNeighbour * 0.5f);
        middle = middle + toNeighbour * 0.125f;
    }
    if (crossings.empty()) return {};
    const auto crossing = crossings[static_cast<size_t>(System::Random().Next(static_cast<int32_t>(crossings.size())))];
    return Lerp(crossing, middle, static_cast<float>(System::Random().NextDouble()));
}

}
