/*
 * Declares the raid location types and the limits on new locations.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class RaidLocationType;

class StaticRaidData : public Object {
    VANTREL_OBJECT(StaticRaidData)
    List<Ref<const RaidLocationType>> RaidLocationTypes;
    int32_t MaxNewLocationsPerRefresh = 0;
    List<int32_t> MaxNumberOfFutureLocationsByLevelUp;

    /* Returns null for an unknown id, so check the result before use. */
    Ref<const RaidLocationType> GetLocationType(int32_t typeId) const;
};

}
