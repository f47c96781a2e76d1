#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/map/MapId.h"

namespace vantrel {

class MapPos;

VANTREL_ENUM(UnitKind, int32_t, Caravan = 1, Troops_Attack = 10, Troops_Reinforcement = 11)

/// The public data of a unit on the map. The complete data is in `Unit`, but the client has it only for units that
/// concern the player.
class UnitNote : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(UnitNote)
    int64_t UnitId = 0;
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;
    Ref<MapPos> From;
    Ref<MapPos> To;
    DateTime Departure;
    DateTime Arrival;
    UnitKind Kind{};
    bool Deleted = false;

    UnitNoteId Key() const noexcept { return {UnitId, OwnerUserId, TargetUserId}; }
    MapId GetMapId() const override { return MapId(Key()); }
    /// Returns true if both notes describe the same march. Ignores `Arrival`, because the player can make a unit faster
    /// while it is on its way. Also ignores `Kind`.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
