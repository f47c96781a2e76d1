#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class SceneObject;

/// The bubble over a building that lets the player finish it for nothing, and later tells that it is done.
class BuildingFreeBoostClickerContext : public RefreshableContext {
    VANTREL_OBJECT(BuildingFreeBoostClickerContext)
public:
    /// Null for defences and robots.
    Child<JobContext> Job;
    BoolProperty BuildDone;
    /// He has seen it, or ended the work himself.
    BoolProperty TriggerHide;

    void Set(const UserRef<SceneObject>& building);
    /// The player has seen that it is done.
    void OnDoneClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<SceneObject> _building;
    bool _isRunning = false;
};

}
