#pragma once

#include <optional>

#include "screens/forms/PurchaseStates.h"

namespace vantrel {

class Resources;
enum class WorkerTypes : int32_t;

/// Everybody who could do what the player wants is busy. He can finish the running work sooner, or hire somebody.
class ConstructionAvailabilityContext : public PopupContextRefreshable<ConstructionAvailabilityState> {
    VANTREL_OBJECT(ConstructionAvailabilityContext)
    StringProperty Title;
    StringProperty Name;  // what runs
    StringProperty LeftTime;
    IntProperty BoostType;
    StringProperty BoostText;
    /// In gold.
    StringProperty BoostCost;
    BoolProperty BoostCostVisibility;
    BoolProperty CanActivate;
    StringProperty BoostBtnText;  // of hiring

    void OnBoostClick();
    void OnBuyWorker();
    void OnClose() { Close(false); }

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<SceneObject> FindRunning(const UserReadGuard& user);
    void ShowWorkers(const UserReadGuard& user);

    std::optional<WorkerTypes> _workerType;
    UserRef<SceneObject> _runningObject;
    Ref<BoostState> _running;
    Ref<Resources> _price;
};

}
