#include "screens/scene/mapview/MapWaves.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/math/Lerp.h"
#include "system/Random.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(MapWaves, Drift, FIELD(Ground))

static size_t GetRandomIndex(size_t count) {
    return static_cast<size_t>(System::Random().Next(static_cast<int32_t>(count)));
}

/// Returns a random point in the middle of a visible river, or in a lake or a pond.
std::optional<Vector3> MapWaves::FindStart() {
    const auto& map = *Ground->Controller;
    const auto seen = map.CurrentRect().AddArea(-map.Indent);
    std::vector<MapPosStruct> water;
    for (int32_t x = seen.X1; x <= seen.X2; ++x)
        for (int32_t y = seen.Y1; y <= seen.Y2; ++y)
            if (Ground->IsWater({x, y})) water.emplace_back(x, y);
    // If there is little water, show fewer waves, about one in each cell.
    const size_t choice = GetRandomIndex(std::max(water.size(), static_cast<size_t>(Node()->Children().Count())));
    if (choice >= water.size()) return {};
    const auto cell = water[choice];
    const auto* tile = Ground->TileAt(cell);
    const auto centre = map.PointOf(cell);
    const bool isPond = tile->Joined == 0;
    if (isPond) {
        const auto offset = *Drift::FindStart();
        return centre + Vector3{offset.x, 0, offset.y};
    }
    // A river crosses the edges of its cells in their middle. In a bend, it passes the centre at a small distance, on
    // the side of these crossings.
    std::vector<Vector3> crossings;
    auto middle = centre;
    for (const auto way : Ground->Neighbours) {
        if (Ground->TileAt(cell + way) != tile) continue;
        const auto toCrossing = (map.PointOf(cell + way) - centre) * 0.5f;
        crossings.push_back(centre + toCrossing);
        middle = middle + toCrossing * 0.25f;
    }
    if (crossings.empty()) return {};  // there is only grass if no neighbour has water
    return Lerp(crossings[GetRandomIndex(crossings.size())], middle, static_cast<float>(System::Random().NextDouble()));
}

}
