#include "model/player/InventoryDestroyerWrapper.h"

#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticConstructionData.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(InventoryDestroyerWrapper)

/// The workers that dismantle items are called destroyers. Returns the members that contain their numbers and settings.
/// `BaseWorkerWrapper` reads these members, because it handles builders, researchers and destroyers with the same code.
const WorkerKind& InventoryDestroyerWrapper::Kind() const {
    static constexpr WorkerKind InventoryDestroyers = {&ConstructionData::InventoryDestroyersCount,
                                                       &ConstructionData::AdditionalInventoryDestroyerExpireDateTimes,
                                                       &StaticConstructionData::MaxAdditionalInventoryDestroyersCount,
                                                       &StaticBlackMarketData::AdditionalDestroyWorkersIds,
                                                       &ShopSettings::InventoryItemDestroyerTimeValidationEnabled};
    return InventoryDestroyers;
}

List<Ref<SceneObject>> InventoryDestroyerWrapper::InProgress() const {
    return Owner().Inventory().GetItemsBeingDismantled();
}

}
