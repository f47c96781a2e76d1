/*
 * Answers whether the player can have more construction workers or upgrades and what the next one
 * costs. Current counts come from the player's data, while limits and prices are read from the
 * current static data on each call. The private overrides give BaseWorkerWrapper the parts that
 * are specific to construction workers.
 */
#include "model/player/WorkerWrapper.h"

#include <algorithm>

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
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(WorkerWrapper)

static Ref<const StaticConstructionData> Limits() { return StaticData::Current()->ConstructionData; }

bool WorkerWrapper::MaxWorkersCountReached() const { return GetRegular() >= Limits()->GetMaxWorkersCount(); }

bool WorkerWrapper::MaxWorkersUpgradeCountReached() const {
    // A worker must exist before it can be upgraded, so the lower number is the cap: with 3
    // regular workers and a limit of 5, the third upgrade reaches it.
    return GetUpgraded() >= std::min(GetRegular(), Limits()->GetMaxWorkersUpgradeCount());
}

bool WorkerWrapper::MaxAdditionalWorkersCountReached() const {
    const int32_t additional = GetAdditionalWorkersCount();
    // Separated workers have their own limit. Otherwise both sorts share one: 4 regular and 1
    // additional reach a limit of 5.
    return Features()->Shop->SeparatedConstructionWorkers ? additional >= GetMaxAdditional()
                                                          : additional + GetRegular() >= Limits()->GetMaxWorkersCount();
}

bool WorkerWrapper::IsBuildingNeedWorker(const SceneObject& so) {
    const auto type = so.Type();
    // Type() can return null, so it is tested before BuildingInfo is read. An object without its
    // own BuildingInfo counts as not broken.
    return type && type->IsBuilding() && type->BuildingInfo->IsFunctional() &&
           so.TypeId != BuildingTypeId::BuildingIdExtractorRig && !(so.BuildingInfo && so.BuildingInfo->Broken);
}

Ref<const Resources> WorkerWrapper::GetWorkerNextPrice() const { return Limits()->GetWorkerNextPrice(GetRegular()); }

const WorkerKind& WorkerWrapper::Kind() const {
    // Static storage keeps the returned reference valid after the call.
    static constexpr WorkerKind ConstructionWorkers = {
        &ConstructionData::ConstructionWorkersCount, &ConstructionData::AdditionalWorkersExpireDateTimes,
        &StaticConstructionData::MaxAdditionalWorkersCount, &StaticBlackMarketData::AdditionalBuildWorkersIds,
        &ShopSettings::ConstructionWorkerTimeValidationEnabled};
    return ConstructionWorkers;
}
List<Ref<SceneObject>> WorkerWrapper::InProgress() const {
    // Repairs are left out to agree with IsBuildingNeedWorker(), which returns false for broken
    // buildings.
    return Owner().Sector().GetBuildingInConstructionProgress(/*exceptRepairs=*/true);
}
int32_t WorkerWrapper::GetUpgraded() const { return GameData().ConstructionData->UpgradedConstructionWorkersCount; }
Ref<const Resources> WorkerWrapper::GetUpgradePrice() const {
    return Limits()->GetWorkerNextUpgradePrice(GetUpgraded());
}
int32_t WorkerWrapper::GetMaxCount() const { return Limits()->GetMaxWorkersCount() + GetMaxAdditional(); }

}
