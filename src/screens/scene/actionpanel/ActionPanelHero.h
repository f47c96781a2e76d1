#pragma once

#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/scene/actionpanel/ActionPanelItemContext.h"
#include "screens/scene/actionpanel/ActionPanelStudies.h"
#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for a worker who upgrades or dismantles the hero's items. Shows the item on which the worker works. In
/// the code, a destroyer is a worker who dismantles items.
class ActionPanelInventoryItemContext : public ActionPanelBaseItemContext {
    VANTREL_OBJECT(ActionPanelInventoryItemContext)
public:
    VANTREL_NESTED_ENUM(InventoryTypes, int32_t, Upgrading = 0, Dismantling = 1)
    /// The worker that the row shows. `DestroyerIndex` is the index among the workers who dismantle items. It is 0 for
    /// the worker who upgrades items.
    struct Worker {
        InventoryTypes Type;
        int32_t DestroyerIndex;
    };
    IntProperty DestroyerIndex;
    IntProperty InventoryType;
    /// The picture of the item that is being upgraded or dismantled. If there is none, the picture of the worker.
    StringProperty Picture;
    /// True if the player has no worker for this row, but can hire one.
    BoolProperty CanHire;
    /// True if the row is visible. The row is visible if it has an item, a worker or an offer to hire a worker.
    BoolProperty IsThere;
    /// The time until a temporary worker leaves.
    StringProperty AdditionalWorkerLeftTime;
    StringProperty AdditionalHireText;  // the label of the button for hiring a temporary worker

    void Set(const Worker& worker);
    bool IsAtWork(const UserReadGuard& user) { return FindItem(user) != nullptr; }
    /// Returns true if the player has the worker of this row, whether busy or free.
    bool IsAvailable(const UserReadGuard& user) const;
    void OpenForm();
    void BuyAdditionalWorker() { ConstructionWorkerHelper::BuyAdditionalWorker(WorkerTypes::DestroyWorker); }

protected:
    Ref<SceneObject> FindItem(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// The tab with the work on the hero's items, the hero's skills and the dragon.
class ActionPanelHeroContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelHeroContext)
    BoolProperty HasInventory;  // false on servers without equipment
    Child<ContextList<ActionPanelInventoryItemContext>> InventoryItems;
    // The skills that are being learned. Each list has one row, because only one skill can be learned at a time.
    Child<ContextList<ActionPanelSkillContext>> Skills;
    Child<ContextList<ActionPanelDragonAbilitiesContext>> DragonAbilities;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
};

}
