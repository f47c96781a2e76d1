#include "screens/buildings/BuildingStorageContext.h"

#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(BuildingStorageContext, RefreshableContext,
    FIELD(Visibility), FIELD(ProducedResources), FIELD(LeftTimeToFillStorage), FIELD(StoragePercent), FIELD(CanCollect),
    METHOD(OnCollectResources))

void BuildingStorageContext::Set(const UserRef<SceneObject>& building) {
    _building = building;
    MarkAsDirty();
}

/// Shows how full the mine's store is, and how long it takes until the store is full. Hides itself if the building has
/// no store.
void BuildingStorageContext::Refresh(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    const auto level = building && building->IsBuilt() ? building->GetBuildingLevelInfo() : nullptr;
    const bool hasStore = level && building->Type()->BuildingInfo->IsResource() && level->LocalStorageLimit &&
                          building->BuildingInfo->LocalStorage;
    Visibility.Set(hasStore);
    if (!hasStore) return;
    // A mine produces only one resource. `GetAny` returns its amount.
    const double storedAmount = building->BuildingInfo->LocalStorage->GetAny(),
                 limit = level->LocalStorageLimit->GetAny();
    ProducedResources.SetFormat("{0} / {1}", FormatHelper::Amount(std::floor(storedAmount)),
                                FormatHelper::Amount(limit));
    StoragePercent.Set(limit > 0 ? static_cast<float>(storedAmount / limit) : 0);
    CanCollect.Set(user.Sector().CanClickResourceBuilding(*building));
    const auto timeUntilFull = building->GetLocalStorageFullTime();
    LeftTimeToFillStorage.Set(FormatHelper::TimeLeft(timeUntilFull, DateFormatModes::Short));
}

/// Collects the resources from the mine. Shows a message if the player has no room for them.
void BuildingStorageContext::OnCollectResources() {
    auto user = AppModel::EditUser();
    const auto& building = _building.Get(user);
    const bool isReady = building && user.Sector().CanClickResourceBuilding(*building);
    if (isReady && !user.Sector().TryClickResourceBuilding(building))
        AppViewModel::Dialogs()->OpenMessageBox(Localized("forms-sectorResBuildingClicker-storageIsFull"));
    MarkAsDirty();
}

}
