#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// Who turn inventory items to dust.
class InventoryDestroyerWrapperReadOnly : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalDestroyersCountReached() const;
    /// With the regular ones.
    int32_t GetMaxAdditionalDestroyersCount() const { return GetMaxCount(); }

    List<int32_t> AdditionalWorkerIds() const override;
    Ref<const Resources> GetWorkerNextPrice() const override;

protected:
    int32_t GetRegular() const override;
    List<DateTime> GetAdditional() const override;
    List<Ref<SceneObject>> InProgress() const override;
    bool TimeValidationEnabled() const override;
    int32_t GetMaxCount() const override;
};

class InventoryDestroyerWrapper : public InventoryDestroyerWrapperReadOnly {
public:
    using InventoryDestroyerWrapperReadOnly::InventoryDestroyerWrapperReadOnly;
};

}
