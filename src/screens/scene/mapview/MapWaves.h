#pragma once

#include "screens/scene/mapview/MapGround.h"
#include "screens/scene/sectorview/Life.h"

namespace vantrel {

/// Waves on the visible rivers and lakes of the map. `Field` is only used for ponds.
class MapWaves : public Drift {
    VANTREL_OBJECT(MapWaves)
    Link<GlobalMapBuilder> Ground;

protected:
    std::optional<Vector3> FindStart() override;
};

}
