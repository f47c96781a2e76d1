#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// A row of the action panel: something that is built, researched or taken apart, and the ways to have it sooner.
class ActionPanelBaseItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelBaseItemContext)
public:
    StringProperty Name;
    /// Of what is worked on; 0 for nothing.
    IntProperty TypeId;
    Child<JobContext> Job;
    /// The alliance has been asked for help.
    BoolProperty ShowClanHelpProgress;
    StringProperty ClanHelpProgress;

protected:
    UserRef<SceneObject> ItemRef;  // null when nothing is going on

    virtual Ref<SceneObject> FindItem(const UserReadGuard& user) = 0;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowHelp(const UserReadGuard& user);
};

#define VANTREL_ACTION_PANEL_ITEM_MEMBERS \
    FIELD(Name), FIELD(TypeId), FIELD(Job), FIELD(ShowClanHelpProgress), FIELD(ClanHelpProgress)
}
