#include "model/economy/ExternalBuildingsWrapper.h"

#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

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

}
