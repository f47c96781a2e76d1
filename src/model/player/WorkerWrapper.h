#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The workers that construct buildings. Only upgraded workers can construct buildings in the future city.
class WorkerWrapper : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxWorkersCountReached() const;
    bool MaxWorkersUpgradeCountReached() const;
    bool MaxAdditionalWorkersCountReached() const;
    int32_t GetAdditionalWorkersCount() const { return GetAdditional().Count(); }
    /// Returns true if the work on this building needs a builder. Decorations and repairs don't need one.
    static bool IsBuildingNeedWorker(const SceneObject& so);

    Ref<const Resources> GetWorkerNextPrice() const override;

private:
    const WorkerKind& Kind() const override;
    List<Ref<SceneObject>> InProgress() const override;
    int32_t GetUpgraded() const override;
    Ref<const Resources> GetUpgradePrice() const override;
    Ref<const Resources> GetPrice() const override { return GetWorkerNextPrice(); }
    bool NeedsWorker(const SceneObject& so) const override { return IsBuildingNeedWorker(so); }
    int32_t GetMaxCount() const override;
};

}
