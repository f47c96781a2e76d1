#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class BaseWorkerWrapper;

/// A tab of the action panel. Its button tells of the work that ends first.
class BaseActionPanelTabContext : public RefreshableContext {
    VANTREL_OBJECT(BaseActionPanelTabContext)
public:
    Child<JobContext> Job;
    /// How many are at work, of how many.
    StringProperty Badge;

protected:
    /// Null when nothing is going on.
    virtual Ref<BoostState> GetNearest(const UserReadGuard& user) = 0;
    virtual String GetBadge(const UserReadGuard& user) = 0;
    void Refresh(const UserReadGuard& user) override;

    /// Null for null.
    static Ref<BoostState> JobOf(const UserReadGuard& user, const Ref<SceneObject>& object);
    /// Of what the workers are at, that which ends first; null for nothing.
    static Ref<SceneObject> NearestOf(const BaseWorkerWrapper& workers);
    static Ref<SceneObject> EarlierOf(const Ref<SceneObject>& one, const Ref<SceneObject>& other);
};

#define VANTREL_ACTION_PANEL_TAB_MEMBERS FIELD(Job), FIELD(Badge)

}
