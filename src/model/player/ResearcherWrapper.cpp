/*
 * Supplies what the shared worker code in `BaseWorkerWrapper` needs to handle researchers: the
 * data members and settings that belong to them, and the technologies in progress as their current
 * work.
 */
#include "model/player/ResearcherWrapper.h"

#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticConstructionData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(ResearcherWrapper)

const WorkerKind& ResearcherWrapper::Kind() const {
    // The table holds pointers to members, not values, so it depends on no player and one constant
    // is enough. It must be static, because the function returns a reference to it.
    static constexpr WorkerKind Researchers = {
        &ConstructionData::RegularResearchersCount, &ConstructionData::AdditionalResearchersExpireDateTimes,
        &StaticConstructionData::MaxAdditionalResearchersCount, &StaticBlackMarketData::AdditionalResearchWorkerIds,
        &ShopSettings::ResearcherTimeValidationEnabled};
    return Researchers;
}

List<Ref<SceneObject>> ResearcherWrapper::InProgress() const { return Owner().Technologies().TechnologiesInProgress(); 
}

}
