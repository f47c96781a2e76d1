#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The destroyers: workers that dismantle inventory items.
class InventoryDestroyerWrapper : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalDestroyersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }
    /// Returns how many workers for dismantling items the player can have. The name is misleading, because regular
    /// workers are included, and not only additional ones.
    int32_t GetMaxAdditionalDestroyersCount() const { return GetMaxCount(); }

private:
    const WorkerKind& Kind() const override;
    List<Ref<SceneObject>> InProgress() const override;
};

}
