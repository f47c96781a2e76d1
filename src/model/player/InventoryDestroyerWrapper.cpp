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

/// Returns the members that store the numbers of destroyers, the workers that dismantle items. The base class reads
/// these members, because it handles all kinds of workers in the same way.
const WorkerKind& InventoryDestroyerWrapperReadOnly::Kind() const {
    static constexpr WorkerKind kind = {&ConstructionData::InventoryDestroyersCount,
                                        &ConstructionData::AdditionalInvenoryDestroyerExpireDateTimes,
                                        &StaticConstructionData::MaxAdditionalInventoryDestroyersCount,
                                        &StaticBlackMarketData::AdditionalDestroyWorkersIds,
                                        &ShopSettings::InventoryItemDestroyerTimeValidationEnabled};
    return kind;
}

List<Ref<SceneObject>> InventoryDestroyerWrapperReadOnly::InProgress() const {
    return Owner().Inventory().GetPowderingInventoryItems();
}

}
