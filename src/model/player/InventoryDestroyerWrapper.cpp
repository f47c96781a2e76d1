#include "model/player/InventoryDestroyerWrapper.h"

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/ShopSettings.h"

namespace vantrel {

static int32_t MaxAdditional() {
    return StaticData::Current()->ConstructionData->MaxAdditionalInventoryDestroyersCount;
}

bool InventoryDestroyerWrapperReadOnly::MaxAdditionalDestroyersCountReached() const {
    return GetAdditional().Count() >= MaxAdditional();
}

List<int32_t> InventoryDestroyerWrapperReadOnly::AdditionalWorkerIds() const {
    return StaticData::Current()->BlackMarketData->AdditionalDestroyWorkersIds();
}
Ref<const Resources> InventoryDestroyerWrapperReadOnly::GetWorkerNextPrice() const {
    return Owner().Shop->GetBlackMarketItemPrice(AdditionalWorkerIds().FirstOrDefault());
}

int32_t InventoryDestroyerWrapperReadOnly::GetRegular() const {
    return GameData().ConstructionData->InventoryDestroyersCount;
}
List<DateTime> InventoryDestroyerWrapperReadOnly::GetAdditional() const {
    const auto& dates = GameData().ConstructionData->AdditionalInvenoryDestroyerExpireDateTimes;
    return dates ? dates : List<DateTime>::New();
}
List<Ref<SceneObject>> InventoryDestroyerWrapperReadOnly::InProgress() const {
    return Owner().Inventory->GetPowderingInventoryItems();
}
bool InventoryDestroyerWrapperReadOnly::TimeValidationEnabled() const {
    return AppModel::Settings().Features()->Shop->InventoryItemDestroyerTimeValidationEnabled;
}
int32_t InventoryDestroyerWrapperReadOnly::GetMaxCount() const { return GetRegular() + MaxAdditional(); }

}
