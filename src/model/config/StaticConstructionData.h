#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;

/// The configuration of the workers who construct buildings. A player has one free worker and can buy more.
class StaticConstructionData : public Object {
    VANTREL_OBJECT(StaticConstructionData)
    List<Ref<const Resources>> ExtraWorkerPrices;
    int32_t MaxAdditionalWorkersCount = 0;
    int32_t MaxAdditionalResearchersCount = 0;
    int32_t MaxAdditionalInventoryDestroyersCount = 0;
    List<Ref<const Resources>> UpgradeWorkerPrices;

    int32_t GetMaxWorkersCount() const { return ExtraWorkerPrices ? ExtraWorkerPrices.Count() + 1 : 1; }
    int32_t GetMaxWorkersUpgradeCount() const { return UpgradeWorkerPrices ? UpgradeWorkerPrices.Count() + 1 : 0; }
    int32_t GetMaxAdditionalWorkersCount() const { return MaxAdditionalWorkersCount; }
    /// Returns the price of one more worker, or null if the player can't buy more workers.
    Ref<const Resources> GetWorkerNextPrice(int32_t currentWorkersCount) const;
    Ref<const Resources> GetWorkerNextUpgradePrice(int32_t currentUpgradedWorkersCount) const;
};

}
