#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The destroyers: workers that dismantle inventory items.
class InventoryDestroyerWrapper : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalDestroyersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }

private:
    const WorkerKind& Kind() const override;
    List<Ref<SceneObject>> InProgress() const override;
};

}
