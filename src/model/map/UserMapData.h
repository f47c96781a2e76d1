#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "model/map/MapStateId.h"

namespace vantrel {

/// The times when the player last moved the base to another place on the world map. `V2State` says, for example, if the
/// base is still moving. It is only used with the second version of the world map. With the first version, this state
/// is in `UserGameData::MapStateId`.
class UserMapData : public Object {
    VANTREL_OBJECT(UserMapData)
    std::optional<DateTime> LastTeleportationTime;
    std::optional<DateTime> LastRandomTeleportationTime;
    MapV2StateId V2State{};
};

}
