#include "screens/scene/mapview/RoadTraveller.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(RoadTraveller, Traveller, FIELD(Ground))

bool RoadTraveller::IsFreeRoad(MapPosStruct cell) const { return Ground->IsRoad(cell) && !Ground->HasObject(cell); }

/// Returns the visible area, extended by one cell on each side. PointsOf() leaves out the last cell of a road, so the
/// path of the vehicle only reaches the edge of the screen if the road ends one cell outside.
MapRectStruct RoadTraveller::VisibleCells() const {
    const auto& loaded = Ground->Controller->CurrentRect();
    const int32_t excess = Ground->Controller->Indent - 1;  // `loaded` has `Indent` additional cells on each side
    return {loaded.X1 + excess, loaded.X2 - excess, loaded.Y1 + excess, loaded.Y2 - excess};
}

/// Returns the cells of the road that leads from an object in the direction `step`. The first one is the cell of the
/// object. The road ends before the next object or at the edge of the visible area. At a crossing, this function
/// follows the road that goes straight on, if there is one.
RoadTraveller::Cells RoadTraveller::Follow(MapPosStruct object, MapPosStruct step) const {
    constexpr size_t MaxLength = 40;  // roads can be circles
    Cells road{object};
    const auto seen = VisibleCells();
    const auto canGo = [&](MapPosStruct way) {
        const auto next = road.back() + way;
        return seen.Contains(next) && IsFreeRoad(next);
    };
    while (road.size() < MaxLength) {
        const MapPosStruct left(-step.Y, step.X), right(step.Y, -step.X);
        if (!canGo(step)) step = canGo(left) ? left : right;
        if (!canGo(step)) break;
        road.push_back(road.back() + step);
    }
    return road;
}

/// Returns the points of the path on which a vehicle drives along `road`. The first and the last cell are left out. In
/// the pictures, even a straight road winds a little, so the path winds in the same way. Crossings don't wind.
std::vector<Vector3> RoadTraveller::PointsOf(const Cells& road) const {
    constexpr int32_t PointsPerCell = 8;
    constexpr float Bend = 0.0975f;  // how far a straight road winds, in cells
    const auto& map = *Ground->Controller;
    const auto size = static_cast<float>(map.Scale);
    std::vector<Vector3> points;
    for (size_t i = 1; i + 1 < road.size(); ++i) {
        const auto middle = map.PointOf(road[i]);
        const auto from = (map.PointOf(road[i - 1]) - middle) * 0.5f, to = (map.PointOf(road[i + 1]) - middle) * 0.5f;
        const bool isVertical = from.x == 0 && to.x == 0, isStraight = isVertical || (from.z == 0 && to.z == 0);
        const auto exits =
            std::ranges::count_if(Ground->Neighbours, [&](auto side) { return Ground->IsRoad(road[i] + side); });
        const bool isCrossing = exits != 2;
        for (int32_t j = 0; j < PointsPerCell; ++j) {
            const float part = static_cast<float>(j) / PointsPerCell;
            // Where the road turns to the left or right, the points form a curve.
            auto point = middle + from * ((1 - part) * (1 - part)) + to * (part * part);
            if (isStraight) {
                point = middle + from * (1 - part) + to * part;
                // Vehicles drive in both directions, but the road winds in the same way for both. So always measure
                // from the upper or the right side of the cell: `along` is 0 there, and pi at the opposite side.
                const float along = (from.x + from.z > 0 ? part : 1 - part) * std::numbers::pi_v<float>;
                const float aside = Bend * size * std::sin(along) * std::sin(along) * std::sin(2 * along + 0.9f);
                if (!isCrossing) (isVertical ? point.x : point.z) += aside;
            }
            points.push_back(point);
        }
    }
    return points;
}

/// Returns the path for the next journey of the vehicle. The journeys use the visible roads in turn. The picture of the
/// vehicle shows its front, so it must never drive up the screen.
std::vector<Vector3> RoadTraveller::FindRoute() {
    std::vector<Cells> roads;
    const auto seen = VisibleCells();
    for (int32_t y = seen.Y1; y <= seen.Y2; ++y)
        for (int32_t x = seen.X1; x <= seen.X2; ++x) {
            const MapPosStruct object(x, y);
            if (!Ground->IsRoad(object) || !Ground->HasObject(object)) continue;
            for (const auto side : Ground->Neighbours) {
                if (!IsFreeRoad(object + side)) continue;
                auto road = Follow(object, side);
                constexpr size_t MinLength = 4;
                if (road.size() < MinLength) continue;
                const bool leadsUp = road.back().Y > road.front().Y;
                if (leadsUp) std::ranges::reverse(road);
                roads.push_back(std::move(road));
            }
        }
    if (roads.empty()) return {};
    // Begin with the roads that lead sideways across the screen.
    const auto rowsDown = [](const Cells& road) { return road.front().Y - road.back().Y; };
    std::ranges::stable_sort(roads, {}, rowsDown);
    return PointsOf(roads[_journeys++ % roads.size()]);
}

}
