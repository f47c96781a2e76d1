#include "model/player/WorkerWrapper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticData.h"
#include "model/player/ConstructionData.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/ShopSettings.h"

namespace vantrel {

static Ref<const StaticConstructionData> Limits() { return StaticData::Current()->ConstructionData; }
static Ref<const ShopSettings> Settings() { return AppModel::Settings().Features()->Shop; }

bool WorkerWrapperReadOnly::MaxWorkersCountReached() const { return GetRegular() >= Limits()->GetMaxWorkersCount(); }

bool WorkerWrapperReadOnly::MaxWorkersUpgradeCountReached() const {
    return GetUpgraded() >= std::min(GetRegular(), Limits()->GetMaxWorkersUpgradeCount());
}

bool WorkerWrapperReadOnly::MaxAdditionalWorkersCountReached() const {
    const int32_t additional = GetAdditionalWorkersCount();
    return Settings()->SeparatedConstructionWorkers ? additional >= Limits()->GetMaxAdditionalWorkersCount()
                                                    : additional + GetRegular() >= Limits()->GetMaxWorkersCount();
}

bool WorkerWrapperReadOnly::IsBuildingNeedWorker(const SceneObject& so) {
    const auto type = so.Type();
    return type && type->IsBuilding() && type->BuildingInfo->IsFunctional() &&
           so.TypeId != BuildingTypeId::BuildingIdExtractorRig && !(so.BuildingInfo && so.BuildingInfo->Broken);
}

List<int32_t> WorkerWrapperReadOnly::AdditionalWorkerIds() const {
    return StaticData::Current()->BlackMarketData->AdditionalBuildWorkersIds();
}
Ref<const Resources> WorkerWrapperReadOnly::GetWorkerNextPrice() const {
    return Limits()->GetWorkerNextPrice(GetRegular());
}

int32_t WorkerWrapperReadOnly::GetRegular() const { return GameData().ConstructionData->ConstructionWorkersCount; }
List<DateTime> WorkerWrapperReadOnly::GetAdditional() const {
    const auto& dates = GameData().ConstructionData->AdditionalWorkersExpireDateTimes;
    return dates ? dates : List<DateTime>::New();
}
List<Ref<SceneObject>> WorkerWrapperReadOnly::InProgress() const {
    return Owner().Sector->GetBuildingInConstructionProgress(true);
}
bool WorkerWrapperReadOnly::TimeValidationEnabled() const {
    return Settings()->ConstructionWorkerTimeValidationEnabled;
}
int32_t WorkerWrapperReadOnly::GetUpgraded() const {
    return GameData().ConstructionData->UpgradedConstructionWorkersCount;
}
Ref<const Resources> WorkerWrapperReadOnly::GetUpgradePrice() const {
    return Limits()->GetWorkerNextUpgradePrice(GetUpgraded());
}
int32_t WorkerWrapperReadOnly::GetMaxCount() const {
    return Limits()->GetMaxWorkersCount() + Limits()->GetMaxAdditionalWorkersCount();
}

}
