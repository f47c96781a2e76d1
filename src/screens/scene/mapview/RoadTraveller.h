#pragma once

#include "screens/scene/mapview/MapGround.h"
#include "screens/scene/sectorview/Life.h"

namespace vantrel {

/// A vehicle that drives on the roads of the map. Each journey begins or ends at an object, for example at a base.
class RoadTraveller : public Traveller {
    VANTREL_OBJECT(RoadTraveller)
    Link<GlobalMapBuilder> Ground;

protected:
    std::vector<Vector3> FindRoute() override;

private:
    using Cells = std::vector<MapPosStruct>;
    bool IsFreeRoad(MapPosStruct cell) const;
    MapRectStruct VisibleCells() const;
    Cells Follow(MapPosStruct object, MapPosStruct step) const;
    std::vector<Vector3> PointsOf(const Cells& road) const;

    size_t _journeys = 0;
};

}
