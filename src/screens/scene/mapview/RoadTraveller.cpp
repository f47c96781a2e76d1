#include "screens/scene/mapview/RoadTraveller.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(RoadTraveller, Traveller, nullptr, FIELD(Ground))

bool RoadTraveller::IsFreeRoad(MapPosStruct cell) const { return Ground->IsRoad(cell) && !Ground->HasObject(cell); }

/// Returns the visible cells and those next to them.
MapRectStruct RoadTraveller::VisibleCells() const {
    const auto& loaded = Ground->Controller->CurrentRect();
    const int32_t less = Ground->Controller->Indent - 1;
    return {loaded.X1 + less, loaded.X2 - less, loaded.Y1 + less, loaded.Y2 - less};
}

/// Returns the cells of the road that leads from an object in the direction `step`. The first one is the cell of the
/// object. The road ends before the next object or at the edge of the visible area. At a crossing, it goes straight on
/// if possible.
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

/// Returns points in the middle of the road. Straight roads wind a little, like their pictures, except at crossings.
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
            // In a bend of the road, the points form a curve.
            auto point = middle + from * ((1 - part) * (1 - part)) + to * (part * part);
            if (isStraight) {
                point = middle + from * (1 - part) + to * part;
                // The pictures begin at the upper or at the right side.
                const float along = (from.x + from.z > 0 ? part : 1 - part) * std::numbers::pi_v<float>;
                const float aside = Bend * size * std::sin(along) * std::sin(along) * std::sin(2 * along + 0.9f);
                if (!isCrossing) (isVertical ? point.x : point.z) += aside;
            }
            points.push_back(point);
        }
    }
    return points;
}

/// Returns the points of a visible road. Each journey takes another road. The picture of the vehicle shows its front,
/// so it drives down the screen or sideways.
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
                if (road.back().Y > road.front().Y) std::ranges::reverse(road);  // so that the vehicle drives down
                roads.push_back(std::move(road));
            }
        }
    if (roads.empty()) return {};
    const auto fall = [](const Cells& road) { return road.front().Y - road.back().Y; };
    std::ranges::stable_sort(roads, {}, fall);  // the flattest road comes first
    return PointsOf(roads[_journeys++ % roads.size()]);
}

}
