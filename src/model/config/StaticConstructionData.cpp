#include "model/config/StaticConstructionData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(StaticConstructionData, Object,
    FIELD(ExtraWorkerPrices, "p"),
    FIELD(MaxAdditionalWorkersCount, "a"),
    FIELD(MaxAdditionalResearchersCount, "r"),
    FIELD(MaxAdditionalInventoryDestroyersCount, "d"),
    FIELD(UpgradeWorkerPrices, "uw"))

/// The first worker is free.
Ref<const Resources> StaticConstructionData::GetWorkerNextPrice(int32_t currentWorkersCount) const {
    if (currentWorkersCount <= 0) return Resources::Empty();
    if (currentWorkersCount >= GetMaxWorkersCount()) return nullptr;
    return ExtraWorkerPrices[currentWorkersCount - 1];
}

/// Returns the price for upgrading one more worker, or null if no more workers can be upgraded. Only upgraded workers
/// can construct buildings in the future city. The first upgrade is free.
Ref<const Resources> StaticConstructionData::GetWorkerNextUpgradePrice(int32_t currentUpgradedWorkersCount) const {
    if (currentUpgradedWorkersCount == 0) return Resources::Empty();
    if (!UpgradeWorkerPrices || currentUpgradedWorkersCount > UpgradeWorkerPrices.Count()) return nullptr;
    return UpgradeWorkerPrices[currentUpgradedWorkersCount - 1];
}

}
