#pragma once

#include <cstdint>

#include "base/Ref.h"

namespace vantrel {

class LocationNote;
class MapPos;
enum class TargetObjectTypeId : int32_t;
enum class TroopsOrderId : int32_t;

/// Whom a joint attack is aimed at: a player, or a location, whose id is negated then. By the notes, which may be
/// missing.
struct CooperativeAttackTarget {
    explicit CooperativeAttackTarget(int64_t targetSectorId);

    Ref<const LocationNote> Location;   // null for a player
    Ref<const vantrel::MapPos> MapPos;  // null when it isn't known
    TargetObjectTypeId TypeId;
    TroopsOrderId Order;
};

}
