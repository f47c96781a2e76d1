#pragma once

#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/scene/actionpanel/ActionPanelItemContext.h"
#include "screens/scene/actionpanel/ActionPanelStudies.h"
#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// An item of the hero that is taken apart, or the one that is improved.
class ActionPanelInventoryItemContext : public ActionPanelBaseItemContext {
    VANTREL_OBJECT(ActionPanelInventoryItemContext)
public:
    VANTREL_NESTED_ENUM(InventoryTypes, int32_t, Upgrading = 0, Powdering = 1)
    struct Place {
        InventoryTypes Type;
        int32_t DestroyerIndex;
    };
    IntProperty Destroyerindex;
    IntProperty InventoryType;
    /// The item's, or that of who would do it.
    StringProperty Picture;
    /// Nobody could do it yet, but the player can get somebody.
    BoolProperty CanHire;
    /// One of both.
    BoolProperty IsThere;
    /// Until somebody who came for a while leaves.
    StringProperty AdditionalWorkerLeftTime;
    StringProperty AdditionalHireText;

    void Set(const Place& place);
    bool IsAtWork(const UserReadGuard& user) { return FindItem(user) != nullptr; }
    /// There is somebody who could do it.
    bool IsAvailable(const UserReadGuard& user) const;
    void OpenForm();
    void BuyAdditionalWorker() { ConstructionWorkerHelper::BuyAdditionalWorker(WorkerTypes::DestroyWorker); }

protected:
    Ref<SceneObject> FindItem(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// What is done for the hero: his items, his skills and the dragon.
class ActionPanelHeroContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelHeroContext)
    Child<ContextList<ActionPanelInventoryItemContext>> InventoryItems;
    // One of each.
    Child<ContextList<ActionPanelSkillContext>> Skills;
    Child<ContextList<ActionPanelDragonAbilitiesContext>> DragonAbilities;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
};

}
