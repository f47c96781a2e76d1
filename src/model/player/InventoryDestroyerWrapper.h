#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The destroyers: workers that dismantle inventory items.
class InventoryDestroyerWrapper : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalDestroyersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }
    /// Returns how many destroyers the player can have, regular and additional ones together.
    int32_t GetMaxDestroyersCount() const { return GetMaxCount(); }

private:
    const WorkerKind& Kind() const override;
    List<Ref<SceneObject>> InProgress() const override;
};

}
