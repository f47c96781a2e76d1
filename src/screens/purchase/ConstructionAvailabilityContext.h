#pragma once

#include <optional>

#include "screens/boosts/JobContext.h"
#include "screens/forms/PurchaseStates.h"

namespace vantrel {

enum class WorkerTypes : int32_t;

/// Everybody who could do what the player wants is busy. He can finish the running work sooner, or hire somebody.
class ConstructionAvailabilityContext : public PopupContextRefreshable<ConstructionAvailabilityState> {
    VANTREL_OBJECT(ConstructionAvailabilityContext)
    StringProperty Title;
    StringProperty Name;  // what runs
    Child<JobContext> Job;
    BoolProperty CanActivate;
    StringProperty BoostBtnText;  // of hiring

    void OnBuyWorker();
    void OnClose() { Close(false); }

protected:
    bool NullableState() const override { return false; }
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<SceneObject> FindRunning(const UserReadGuard& user);
    void ShowWorkers(const UserReadGuard& user);

    std::optional<WorkerTypes> _workerType;
};

}
