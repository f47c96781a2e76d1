/*
 * Registers the raid configuration and looks up location types by number.
 */
#include "model/config/StaticRaidData.h"

#include "base/Register.h"
#include "model/map/RaidLocationType.h"

namespace vantrel {

VANTREL_TYPE(StaticRaidData, Object,
    FIELD(RaidLocationTypes, "t"),
    FIELD(MaxNewLocationsPerRefresh, "m"),
    FIELD(MaxNumberOfFutureLocationsByLevelUp, "nfl"))

Ref<const RaidLocationType> StaticRaidData::GetLocationType(int32_t typeId) const {
    // The id is cast to compare it with the plain number. An unknown number gives null.
    return RaidLocationTypes.FirstOrDefault(
        [typeId](const auto& type) { return static_cast<int32_t>(type->Id) == typeId; });
}

}
