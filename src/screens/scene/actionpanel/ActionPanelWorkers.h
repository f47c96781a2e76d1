#pragma once

#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"
#include "screens/scene/actionpanel/ActionPanelItemContext.h"
#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class WorkerInfo;

/// The place of a worker: what he works on, or how to get one.
class BaseActionPanelWorkerItemContext : public ActionPanelBaseItemContext {
    VANTREL_OBJECT(BaseActionPanelWorkerItemContext)
public:
    /// One can be hired after the one before, there may never be one, one can be hired, he waits, or he is at work.
    VANTREL_NESTED_ENUM(States, int32_t, Next = -1, Unavailable = 0, ReadyForWorker = 1, Ready = 2, Busy = 3)

    IntProperty WorkerIndex{-1};
    /// With its price in gold, or with how many the player could call.
    StringProperty HireText;
    /// Of one for a while, where others stay.
    StringProperty AdditionalHireText;
    IntProperty State;
    /// Who has to be hired first.
    StringProperty NextWorkerLabel;
    /// Until a temporary one leaves.
    StringProperty AdditionalWorkerLeftTime;
    /// He is, or would be, a temporary one.
    BoolProperty IsAdditionalWorker;
    /// Somebody could come for a while, where others stay.
    BoolProperty IsAdditionalWorkerAvailable;
    BoolProperty IsUpgraded;
    /// He can learn to build in the city of the future.
    BoolProperty CanUpgrade;

    void Set(int32_t workerIndex);
    void BuyOrdinaryWorker() { ConstructionWorkerHelper::BuyWorker(WorkerType()); }
    void BuyAdditionalWorker() { ConstructionWorkerHelper::BuyAdditionalWorker(WorkerType()); }
    void OnUpgradeWorker() { ConstructionWorkerHelper::UpgradeWorker(); }
    virtual void OnImageClick() = 0;

protected:
    virtual WorkerTypes WorkerType() const = 0;
    /// "Builder 2"; those that come for a while have no number.
    virtual String GetWorkerName() const = 0;
    Ref<SceneObject> FindItem(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<WorkerInfo> GetWorker(const UserReadGuard& user, int32_t index) const;
    States StateOf(const UserReadGuard& user, const Ref<WorkerInfo>& worker) const;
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

// The tabs.

class ActionPanelBuildContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelBuildContext)
    Child<ContextList<ActionPanelBuildItemContext>> Items;
    /// One, where the player can have buildings on the map.
    Child<ContextList<ActionPanelExternalBuildItemContext>> ExternalBuilders;
    /// The badge counts the outpost builder too, although that one can't work in the base.
    BoolProperty IsOnlyOutpostBuilderFree;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
};

class ActionPanelResearchContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelResearchContext)
    Child<ContextList<ActionPanelResearchItemContext>> Items;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
};

}
