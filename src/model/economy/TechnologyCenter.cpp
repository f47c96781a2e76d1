/*
 * Applies updates to the player's list of technologies and finds the research that is due next.
 * Update() reports changes through OnChanged of the user's technologies, and the search for the
 * next due research feeds the event that completes it.
 */
#include "model/economy/TechnologyCenter.h"

#include "base/Register.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/FindNextDue.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(TechnologyCenter, Object,
    FIELD(ResearchedTechnologies, "tl"))

void TechnologyCenter::Update(UserEditGuard& user, const Ref<TechnologyCenter>& other) {
    const auto onChanged = [](UserEditGuard& user, const Ref<SceneObject>& technology) {
        user.Technologies().OnChanged.Enqueue(technology);
    };
    // Both callbacks are the same, so a listener gets the technology but not the kind of change.
    UpdatableUtils::UpdateAll(user, ResearchedTechnologies, other->ResearchedTechnologies, &SceneObject::TypeId,
                              onChanged, onChanged);
}

Ref<SceneObject> TechnologyCenter::GetNextResearchedTechnology(const UserEditGuard& user, DateTime& time) const {
    return FindNextDueAndTime(
        user, ResearchedTechnologies,
        [](const SceneObject& technology) -> std::optional<DateTime> {
            const auto& construction = technology.ConstructionInfo;
            // A finish time counts only together with a start time. Without one, the technology
            // has no due time.
            if (!construction || !construction->ConstructionStartTime) return std::nullopt;
            return construction->ConstructionFinishTime;
        },
        time);
}

}
