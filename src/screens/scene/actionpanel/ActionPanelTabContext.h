#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class BaseWorkerWrapper;

/// A tab of the action panel. Its button shows the job that ends next, and whether the player can start another job.
class BaseActionPanelTabContext : public RefreshableContext {
    VANTREL_OBJECT(BaseActionPanelTabContext)
public:
    Child<JobContext> Job;
    /// Most tabs show how many workers or queues are busy, and how many there are, for example "1/2". The tab with the
    /// marches shows the number of enemy marches.
    StringProperty Badge;
    /// True if a worker has nothing to do, or if no troops are in training.
    BoolProperty IsAnyoneFree;
    /// True if the button is visible. While the panel is closed, it shows only the buttons of running jobs.
    BoolProperty IsShown;
    /// True if the button is hidden while the panel is closed, even if a job is running. During an attack, the warning
    /// needs this place.
    BoolProperty HidesJob;

    /// Follows the context of the main scene, so this context must already exist.
    BaseActionPanelTabContext();

protected:
    /// Returns the job that ends next, or null if no job is running.
    virtual Ref<BoostState> GetNearest(const UserReadGuard& user) = 0;
    virtual String GetBadge(const UserReadGuard& user) = 0;
    virtual bool HasAnyoneFree(const UserReadGuard&) const { return false; }
    void Refresh(const UserReadGuard& user) override;

    /// Returns the job of an object. Returns null if `object` is null.
    static Ref<BoostState> JobOf(const UserReadGuard& user, const Ref<SceneObject>& object);
    /// Returns the object whose work ends next. Returns null if no worker has a job.
    static Ref<SceneObject> NearestOf(const BaseWorkerWrapper& workers);
    /// Returns the object whose construction ends first. Ignores `second` if it isn't under construction. Both objects
    /// can be null.
    static Ref<SceneObject> EarlierOf(const Ref<SceneObject>& first, const Ref<SceneObject>& second);

private:
    void ShowOrHide() { IsShown.Set(_isPanelOpen || (Job->IsRunning && !HidesJob)); }

    WrapperProperty<bool> _isPanelOpen;
    const Action<> _onChange{this, &BaseActionPanelTabContext::ShowOrHide};
};

#define VANTREL_ACTION_PANEL_TAB_MEMBERS FIELD(Job), FIELD(Badge), FIELD(IsShown)

}
