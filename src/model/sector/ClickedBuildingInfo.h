#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
class SceneObject;

/// Resources that the player collected from a building by clicks, told to the server with the next request.
class ClickedBuildingInfo : public Object {
    VANTREL_OBJECT(ClickedBuildingInfo)
    std::optional<int64_t> ClickId;  // of the first click since the last request
    int64_t BuildingId = 0;
    Ref<Resources> CollectedResources;
    Ref<SceneObject> Building;  // not in the table: requests are copied while others change it
    std::optional<DateTime> CollectedBefore;  // as it was when a request took this along
};

}
