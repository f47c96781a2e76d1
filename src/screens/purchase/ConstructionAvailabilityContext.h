#pragma once

#include <optional>

#include "screens/boosts/JobContext.h"
#include "screens/forms/PurchaseStates.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class WorkerTypes : int32_t;

/// A worker and the job that keeps this worker busy.
class BusyWorkerContext : public Context {
    VANTREL_OBJECT(BusyWorkerContext)
    StringProperty Name;
    Child<JobContext> Job;

    /// `onTapped` is called when the player taps the button for speeding up the job. The popup uses it to close.
    void Set(const UserReadGuard& user, const Ref<BoostState>& job, const Action<>& onTapped);
};

/// Opens if all suitable workers are busy. The player can speed up one of their jobs or hire another worker.
class ConstructionAvailabilityContext : public PopupContextRefreshable<ConstructionAvailabilityState> {
    VANTREL_OBJECT(ConstructionAvailabilityContext)
    StringProperty Title;
    StringProperty Recommendation;
    /// The running jobs. The job that ends first comes first. If the player wants to build in the city of the future,
    /// the jobs in that city come before all others.
    Child<ContextList<BusyWorkerContext>> Workers;
    BoolProperty CanActivate;
    StringProperty BoostBtnText;  // label of the button for hiring

    void OnBuyWorker();
    void OnClose() { CloseInNextFrame(); }
    void OnClosed() override;

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void SetNeededWorker(const UserReadGuard& user);
    List<Ref<BoostState>> FindRunning(const UserReadGuard& user) const;
    void ShowWays(const UserReadGuard& user);

    /// The number of busy workers at the last refresh. If it is lower now, a worker has become free, and the popup
    /// closes.
    int32_t _busyWorkers = 0;
    /// The type of worker that the player needs for a new job. Null for jobs of the dragon and of the alliance's city,
    /// which need no worker.
    std::optional<WorkerTypes> _workerType;
    /// True for buildings in the city of the future. They need specially trained workers.
    bool _isFuture = false;
};

}
