#pragma once

#include "model/army/TroopsGroupId.h"
#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObjectType;
class TroopsOrder;

/// A row for the troops of one group that are being trained.
class ActionPanelTrainingItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelTrainingItemContext)
public:
    VANTREL_NESTED_ENUM(ActionTypes, int32_t,
        GroupInProgress = 0, GroupIsEmpty = 1, GroupIsLocked = 2, GroupCompleted = 3)

    IntProperty Group;
    IntProperty ActionType;
    StringProperty Name;
    /// The type of the troops that are being trained or are ready, or 0.
    IntProperty TroopsType;
    /// The number of trained troops and the size of the order.
    StringProperty BadgeText;
    Child<JobContext> Job;
    StringProperty ActionText;

    void Set(TroopsGroupId group);
    /// Opens the shop for these troops. If they are locked, opens the technology or building that the player needs
    /// first.
    void OnActionButtonClick();
    void OnTakeDoneTroops();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OpenShop();
    void ShowRequired();

    Ref<const SceneObjectType> _missing;  // the first requirement that isn't fulfilled
};

class ActionPanelTrainingContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelTrainingContext)
    Child<ContextList<ActionPanelTrainingItemContext>> Items;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
    bool HasAnyoneFree(const UserReadGuard& user) const override { return FirstOrders(user).Count() == 0; }

private:
    List<Ref<TroopsOrder>> FirstOrders(const UserReadGuard& user) const;
};

}
