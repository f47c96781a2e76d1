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
    /// This member isn't sent to the server, because other threads may change the building while the request is
    /// written.
    Ref<SceneObject> Building;
    std::optional<DateTime> CollectedBefore;  // earlier `LastTimeCollected` of the building, for an undo
};

}
