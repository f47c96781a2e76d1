#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class RaidLocationStoryTypeStep;
class RaidLocationStoryType;
class RaidLocationType;

class StaticRaidData : public Object {
    VANTREL_OBJECT(StaticRaidData)
    List<Ref<const RaidLocationType>> RaidLocationTypes;
    int32_t MaxNewLocationsPerRefresh = 0;
    List<int32_t> MaxNumberOfFutureLocationsByLevelUp;

    Ref<const RaidLocationType> GetLocationType(int32_t typeId) const;
};

class StaticStoryLocationsData : public Object {
    VANTREL_OBJECT(StaticStoryLocationsData)
    List<Ref<const RaidLocationStoryType>> RaidLocationStoryTypes;

    Ref<const RaidLocationStoryTypeStep> GetStoryStep(int32_t storyId, int32_t stepId) const;
};

}
