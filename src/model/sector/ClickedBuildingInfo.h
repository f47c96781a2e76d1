#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
class SceneObject;

/// Resources that the player has collected from a building by clicks. The next request tells the server about them.
class ClickedBuildingInfo : public Object {
    VANTREL_OBJECT(ClickedBuildingInfo)
    std::optional<int64_t> ClickId;  // id of the first click since the last request
    int64_t BuildingId = 0;
    Ref<Resources> CollectedResources;
    /// The building with the id `BuildingId`. The server needs only the id. Don't send this object, because other
    /// threads may change it while the request is written.
    Ref<SceneObject> Building;
    std::optional<DateTime> CollectedBefore;  // earlier `LastTimeCollected` of the building, for an undo
};

}
