#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class SceneObject;

/// The bubble above a building under construction, in which the player can finish the work for free. After the end of
/// the work, the bubble shows that the building is ready.
class BuildingFreeBoostClickerContext : public RefreshableContext {
    VANTREL_OBJECT(BuildingFreeBoostClickerContext)
public:
    /// The running construction. Null for defences and robots.
    Child<JobContext> Job;
    BoolProperty BuildDone;
    /// True if the bubble must disappear, because the player has seen it or has finished the work.
    BoolProperty TriggerHide;

    void Set(const UserRef<SceneObject>& building);
    /// Called when the player taps the message that the building is ready.
    void OnDoneClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<SceneObject> _building;
    bool _isRunning = false;
};

}
