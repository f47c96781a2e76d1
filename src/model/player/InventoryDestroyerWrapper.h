#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The workers that dismantle inventory items.
class InventoryDestroyerWrapperReadOnly : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalDestroyersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }
    /// Returns the maximum number of all these workers, and not only of the additional ones as the name says.
    int32_t GetMaxAdditionalDestroyersCount() const { return GetMaxCount(); }

protected:
    const WorkerKind& Kind() const override;
    List<Ref<SceneObject>> InProgress() const override;
};

class InventoryDestroyerWrapper : public InventoryDestroyerWrapperReadOnly {
public:
    using InventoryDestroyerWrapperReadOnly::InventoryDestroyerWrapperReadOnly;
};

}
