#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// Who turn inventory items to dust.
class InventoryDestroyerWrapperReadOnly : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalDestroyersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }
    /// With the regular ones.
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
