#include "model/economy/ExternalBuildingsWrapper.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/sector/SectorWrapper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/SectorSettings.h"

namespace vantrel {

static Ref<ExternalBuildingsData> DataOf(const UserGameData& data) {
    return data.ExternalSlotsData ? data.ExternalSlotsData->BuildingsData : nullptr;
}

List<Ref<ExternalBuilding>> ExternalBuildingsWrapperReadOnly::GetAllBuildings() const {
    const auto data = DataOf(GameData());
    return data && data->Buildings ? data->Buildings : List<Ref<ExternalBuilding>>::New();
}

bool ExternalBuildingsWrapperReadOnly::IsConstructionInProgress() const {
    return GetAllBuildings().Any([](const auto& building) {
        return building->ConstructionInfo && building->ConstructionInfo->ConstructionStartTime && !building->IsBroken &&
               !building->IsDeploying;
    });
}

Ref<Resources> ExternalBuildingsWrapperReadOnly::GetMineResources() const {
    Ref<Resources> sum;
    for (const auto& building : GetAllBuildings()) {
        if (!ExternalBuildingTypeIdExtensions::IsMine(building->TypeId) || !building->IsActive()) continue;
        if (!sum) sum = New<Resources>();
        const auto type = building->Type();
        const auto level = type ? type->GetLevelInfo(building->ConstructionInfo->Level) : nullptr;
        if (level && level->Resources) sum->Add(*level->Resources);
    }
    return sum;
}

double ExternalBuildingsWrapperReadOnly::GetScrews() const {
    const auto data = DataOf(GameData());
    return data ? data->Screws : 0;
}

bool ExternalBuildingsWrapperReadOnly::CanSubstractPrice(const ExternalBuildingPrice& price) const {
    return Owner().Resources->IsEnough(price.Resources) && price.Screws <= GetScrews();
}

double ExternalBuildingsWrapperReadOnly::GetCommandCenterScrewsLimit() const {
    const auto features = AppModel::Settings().Features();
    if (!features->ExternalSlots->BuildingsEnabled() || !DataOf(GameData())) return 0;
    const auto& limits = features->ExternalSlots->BuildingsSettings->MaxScrewsByCommandCenterLevel;
    const auto center = Owner().Sector->GetBuildingByType(BuildingTypeId::BuildingIdCommandCenter, 1);
    return center && limits && center->Level() <= limits.Count() ? limits[center->Level() - 1] : 0;
}

void ExternalBuildingsWrapper::SubstractScrews(double screws) {
    if (const auto data = DataOf(GameData())) data->Screws -= screws;
}

double ExternalBuildingsWrapper::AddScrews(double screws, bool tryCompletePeriodicQuests) {
    const auto data = DataOf(GameData());
    if (!data || !AppModel::Settings().Features()->ExternalSlots->BuildingsEnabled()) return 0;
    const double before = data->Screws;
    data->Screws = std::min(before + screws, GetCommandCenterScrewsLimit());
    if (tryCompletePeriodicQuests) {
        const auto deed = New<ComplexSource>();
        deed->Screws = ToInt64(screws);
        QuestCompletionPeriodic::TryComplete(*UserEditGuard::Current(), PeriodicQuestPrototypeId::CollectScrews, deed);
    }
    return data->Screws - before;
}

}
