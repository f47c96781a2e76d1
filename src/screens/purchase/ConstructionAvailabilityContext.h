#pragma once

#include <optional>

#include "screens/boosts/JobContext.h"
#include "screens/forms/PurchaseStates.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class WorkerTypes : int32_t;

/// What keeps one of the workers busy.
class BusyWorkerContext : public SimpleContext {
    VANTREL_OBJECT(BusyWorkerContext)
    StringProperty Name;
    Child<JobContext> Job;

    /// `onTapped` comes before a tap does something.
    void Set(const UserReadGuard& user, const Ref<BoostState>& job, const Action<>& onTapped);
};

/// Everybody who could do what the player wants is busy. He can finish something sooner, or get somebody else.
class ConstructionAvailabilityContext : public PopupContextRefreshable<ConstructionAvailabilityState> {
    VANTREL_OBJECT(ConstructionAvailabilityContext)
    StringProperty Title;
    StringProperty Recommendation;
    /// What ends first comes first.
    Child<ContextList<BusyWorkerContext>> Workers;
    BoolProperty CanActivate;
    StringProperty BoostBtnText;  // of hiring

    void OnBuyWorker();
    void OnClose() { Close(false); }
    void OnClosed() override;

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<BoostState>> FindRunning(const UserReadGuard& user);
    void ShowWays(const UserReadGuard& user);

    /// When it opened. Once it is fewer, somebody is free.
    int32_t _busy = 0;
    /// Absent for the dragon and the city of an alliance, which learn alone.
    std::optional<WorkerTypes> _workerType;
    /// Buildings of the city of the future are for workers who have learnt it.
    bool _isFuture = false;
};

}
