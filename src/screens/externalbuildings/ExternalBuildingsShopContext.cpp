#include "screens/externalbuildings/ExternalBuildingsShopContext.h"

#include <algorithm>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/rules/ExternalBuildingsHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/SectorSettings.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingShopItemContext, SimpleContext, nullptr,
    FIELD(Name), FIELD(Description), FIELD(Level), FIELD(StatusText), FIELD(IsLocked), FIELD(LevelRequired), FIELD(Bonus),
    METHOD(OnOpenCallback))
VANTREL_TYPE(ExternalBuildingsShopContext, RefreshableContext, nullptr,
    FIELD(ExternalBuildings), FIELD(ScrewsCount), FIELD(SlotsCount), FIELD(SlotsCountMax))

void ExternalBuildingShopItemContext::Set(const UserReadGuard& user, ExternalBuildingTypeId typeId) {
    _type = typeId;
    const auto type = StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(typeId);
    const auto building = ExternalBuildingsHelper::FindBuilding(user, typeId);
    Name.Set(LocalizedText::TextOf(type->Name));
    Description.Set(LocalizedText::TextOf(type->Description));
    Level.Set(building ? building->ConstructionInfo->Level : 0);
    StatusText.Set(ExternalBuildingsHelper::GetStatusText(ExternalBuildingsHelper::UpdateStatus(building).Status));
    IsLocked.Set(user.Experience().Level() < type->UserLevelRequired);
    LevelRequired.Set(type->UserLevelRequired);
    Bonus->Set(user, type->GetLevelInfo(std::max(Level.Value(), 1)));
}

void ExternalBuildingShopItemContext::OnOpenCallback() {
    AppViewModel::Forms()->Open(FormType::ExternalBuildingForm, New<ExternalBuildingFormState>(_type));
}

void ExternalBuildingsShopContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.ExternalBuildings().OnChanged); }

void ExternalBuildingsShopContext::Refresh(const UserReadGuard& user) {
    const auto& configuration = StaticData::Current()->ExternalSlotsData;
    if (!configuration || !AppModel::Settings().Features()->ExternalSlots->BuildingsEnabled()) return ExternalBuildings->Clear();
    const auto& buildings = user.ExternalBuildings();
    ScrewsCount.SetFormat("{0}/{1}", ToInt64(buildings.GetScrews()), ToInt64(buildings.GetCommandCenterScrewsLimit()));
    SlotsCount.Set(buildings.GetOccupiedSlotsCount());
    SlotsCountMax.Set(buildings.GetCurrentSlotsLimit());
    const auto placeOf = [&](const Ref<const ExternalBuildingType>& type) {
        const bool isOwn = ExternalBuildingsHelper::FindBuilding(user, type->TypeId) != nullptr;
        return std::tuple(!isOwn, type->UserLevelRequired, type->TypeId);
    };
    ExternalBuildings->Set(user, configuration->BuildingTypes.OrderBy(placeOf).Select([](const auto& type) { return type->TypeId; }));
}

}
