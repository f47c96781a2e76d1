#pragma once

#include "model/config/TroopsGroupId.h"
#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObjectType;
class TroopsOrder;

/// The troops of one group in training.
class ActionPanelTrainingItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelTrainingItemContext)
public:
    VANTREL_NESTED_ENUM(ActionTypes, int32_t,
        GroupInProgress = 0, GroupIsEmpty = 1, GroupIsLocked = 2, GroupCompleted = 3)

    IntProperty Group;
    IntProperty ActionType;
    StringProperty Name;
    /// Who is in training, or ready; 0 for nobody.
    IntProperty TroopsType;
    /// How many are ready, of how many.
    StringProperty BadgeText;
    Child<JobContext> Job;
    StringProperty ActionText;

    void Set(TroopsGroupId group);
    /// To the troops that can be trained, or to what is still missing for that.
    void OnActionButtonClick();
    void OnTakeDoneTroops();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OpenShop();
    void ShowRequired();

    Ref<const SceneObjectType> _missing;  // the first thing that a locked group lacks
};

class ActionPanelTrainingContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelTrainingContext)
    Child<ContextList<ActionPanelTrainingItemContext>> Items;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;

private:
    List<Ref<TroopsOrder>> Orders(const UserReadGuard& user) const;
};

}
