#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The workers that dismantle inventory items.
class InventoryDestroyerWrapperReadOnly : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalDestroyersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }
    /// Despite its name, this function returns the maximum number of all these workers, including the regular ones.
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
