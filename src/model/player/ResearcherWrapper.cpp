#include "model/player/ResearcherWrapper.h"

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/ShopSettings.h"

namespace vantrel {

static int32_t MaxAdditional() { return StaticData::Current()->ConstructionData->MaxAdditionalResearchersCount; }

bool ResearcherWrapperReadOnly::MaxAdditionalResearchersCountReached() const {
    return GetAdditionalResearchersCount() >= MaxAdditional();
}

List<int32_t> ResearcherWrapperReadOnly::AdditionalWorkerIds() const {
    return StaticData::Current()->BlackMarketData->AdditionalReserchWorkersIds();
}
Ref<const Resources> ResearcherWrapperReadOnly::GetWorkerNextPrice() const {
    return Owner().Shop->GetBlackMarketItemPrice(AdditionalWorkerIds().FirstOrDefault());
}

int32_t ResearcherWrapperReadOnly::GetRegular() const { return GameData().ConstructionData->RegularResearchersCount; }
List<DateTime> ResearcherWrapperReadOnly::GetAdditional() const {
    const auto& dates = GameData().ConstructionData->AdditionalResearchersExpireDateTimes;
    return dates ? dates : List<DateTime>::New();
}
List<Ref<SceneObject>> ResearcherWrapperReadOnly::InProgress() const {
    return Owner().Technologies->TechnologiesInProgress();
}
bool ResearcherWrapperReadOnly::TimeValidationEnabled() const {
    return AppModel::Settings().Features()->Shop->ResearcherTimeValidationEnabled;
}
int32_t ResearcherWrapperReadOnly::GetMaxCount() const { return GetRegular() + MaxAdditional(); }

}
