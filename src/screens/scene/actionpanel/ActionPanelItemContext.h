#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// A row for a running job, for example a construction or a research. The player can speed it up.
class ActionPanelBaseItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelBaseItemContext)
public:
    StringProperty Name;
    /// The type of the object that is being built or researched, or 0.
    IntProperty TypeId;
    Child<JobContext> Job;
    /// True if the player has asked the alliance to speed up the job.
    BoolProperty ShowClanHelpProgress;
    StringProperty ClanHelpProgress;

protected:
    UserRef<SceneObject> ItemRef;  // null if no job is running

    virtual Ref<SceneObject> FindItem(const UserReadGuard& user) = 0;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowHelp(const UserReadGuard& user);
};

#define VANTREL_ACTION_PANEL_ITEM_MEMBERS \
    FIELD(Name), FIELD(TypeId), FIELD(Job), FIELD(ShowClanHelpProgress), FIELD(ClanHelpProgress)
}
