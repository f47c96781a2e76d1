#pragma once

#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"
#include "screens/scene/actionpanel/ActionPanelItemContext.h"
#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class WorkerInfo;

/// A row for a worker. Shows the worker's job, or lets the player hire the worker.
class BaseActionPanelWorkerItemContext : public ActionPanelBaseItemContext {
    VANTREL_OBJECT(BaseActionPanelWorkerItemContext)
public:
    /// `Next`: another worker must be hired first. `Unavailable`: this worker can't be hired. `ReadyForWorker`: the
    /// worker can be hired now. `Ready`: the worker has no job. `Busy`: the worker has a job.
    VANTREL_NESTED_ENUM(States, int32_t, Next = -1, Unavailable = 0, ReadyForWorker = 1, Ready = 2, Busy = 3)

    IntProperty WorkerIndex{-1};
    /// The label of the button for hiring, for example "Hire: 500 gold". Some items hire a temporary worker. If the
    /// player already has such items, the label shows their number instead of the price.
    StringProperty HireText;
    /// The label of the button for hiring a temporary worker in place of a permanent one.
    StringProperty AdditionalHireText;
    IntProperty State;
    /// True if the player can hire this worker, now or after the previous one.
    BoolProperty IsForHire;
    /// The text for the state `Next`, for example "Hire builder 2 first."
    StringProperty NextWorkerLabel;
    /// The time until a temporary worker leaves.
    StringProperty AdditionalWorkerLeftTime;
    /// True for a temporary worker, and for a row where the player can hire one.
    BoolProperty IsAdditionalWorker;
    /// True if the player can hire a temporary worker instead of buying a permanent one.
    BoolProperty IsAdditionalWorkerAvailable;
    BoolProperty IsUpgraded;
    /// True if the worker can learn to build in the city of the future.
    BoolProperty CanUpgrade;

    void Set(int32_t workerIndex);
    void BuyOrdinaryWorker() { ConstructionWorkerHelper::BuyWorker(WorkerType()); }
    void BuyAdditionalWorker() { ConstructionWorkerHelper::BuyAdditionalWorker(WorkerType()); }
    void OnUpgradeWorker() { ConstructionWorkerHelper::UpgradeWorker(); }
    virtual void OnImageClick() = 0;

protected:
    virtual WorkerTypes WorkerType() const = 0;
    /// Returns the worker's name, for example "Builder 2". Temporary workers have no number.
    virtual String GetWorkerName() const = 0;
    Ref<SceneObject> FindItem(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<WorkerInfo> GetWorker(const UserReadGuard& user, int32_t index) const;
    States StateOf(const UserReadGuard& user, const Ref<WorkerInfo>& worker) const;
    void ShowHireButtons(const UserReadGuard& user, const Ref<WorkerInfo>& worker);
};

class ActionPanelBuildItemContext : public BaseActionPanelWorkerItemContext {
    VANTREL_OBJECT(ActionPanelBuildItemContext)
    void OnImageClick() override;

protected:
    WorkerTypes WorkerType() const override { return WorkerTypes::BuildWorker; }
    String GetWorkerName() const override;
};

class ActionPanelResearchItemContext : public BaseActionPanelWorkerItemContext {
    VANTREL_OBJECT(ActionPanelResearchItemContext)
    void OnImageClick() override;

protected:
    WorkerTypes WorkerType() const override { return WorkerTypes::ResearchWorker; }
    String GetWorkerName() const override;
};

// The tabs for the different types of workers.

class ActionPanelBuildContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelBuildContext)
    Child<ContextList<ActionPanelBuildItemContext>> Items;
    /// The builder of outposts, which stand on the map outside the base. Empty if the player can't have outposts.
    Child<ContextList<ActionPanelExternalBuildItemContext>> ExternalBuilders;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
    bool HasAnyoneFree(const UserReadGuard& user) const override;
};

class ActionPanelResearchContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelResearchContext)
    Child<ContextList<ActionPanelResearchItemContext>> Items;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
    bool HasAnyoneFree(const UserReadGuard& user) const override;
};

}
