#pragma once

#include <cstdint>

#include "base/Ref.h"

namespace vantrel {

class LocationNote;
class MapPos;
enum class TargetObjectTypeId : int32_t;
enum class TroopsOrderId : int32_t;

/// The target of a joint attack. `targetSectorId` is the id of a player, or the negative id of a location. `Location`
/// and `MapPos` are null if the client hasn't loaded the public data of this player or location.
struct CooperativeAttackTarget {
    explicit CooperativeAttackTarget(int64_t targetSectorId);

    Ref<const LocationNote> Location;   // null if the target is a player
    Ref<const vantrel::MapPos> MapPos;  // null if the position is unknown
    TargetObjectTypeId TypeId;
    TroopsOrderId Order;
};

}
