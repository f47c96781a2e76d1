#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "model/map/MapStateId.h"

namespace vantrel {

/// The times when the player's base was last moved, and the state of the base. `V2State` is only used if the server
/// uses the second version of the world map. Otherwise, the state is in `UserGameData::MapStateId`.
class UserMapData : public Object {
    VANTREL_OBJECT(UserMapData)
    std::optional<DateTime> LastTeleportationTime;
    std::optional<DateTime> LastRandomTeleportationTime;
    MapV2StateId V2State{};
};

}
