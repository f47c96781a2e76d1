#include "model/config/StaticRaidData.h"

#include "base/Register.h"
#include "model/map/RaidLocationType.h"

namespace vantrel {

VANTREL_TYPE(StaticRaidData, Object, "Assets.Core.Model.Static.StaticRaidData",
    FIELD(RaidLocationTypes, "t"),
    FIELD(MaxNewLocationsPerRefresh, "m"),
    FIELD(MaxNumberOfFutureLocationsByLevelUp, "nfl"))

VANTREL_TYPE(StaticStoryLocationsData, Object, "Assets.Core.Model.Static.StaticStoryLocationsData")

Ref<const RaidLocationType> StaticRaidData::GetLocationType(int32_t typeId) const {
    return RaidLocationTypes.FirstOrDefault(
        [typeId](const auto& type) { return static_cast<int32_t>(type->Id) == typeId; });
}

Ref<const RaidLocationStoryTypeStep> StaticStoryLocationsData::GetStoryStep(int32_t storyId, int32_t stepId) const {
    const auto story =
        RaidLocationStoryTypes.SingleOrDefault([storyId](const auto& type) { return type->StoryId == storyId; });
    return story ? story->Steps.SingleOrDefault([stepId](const auto& step) { return step->StepId == stepId; })
                 : nullptr;
}

}
