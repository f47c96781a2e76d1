#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class SceneObject;

/// The bubble above a building. In the last minutes of a construction, the player can tap the bubble to finish the work
/// for free. After the work, the bubble shows that the building is ready.
class BuildingFreeBoostClickerContext : public RefreshableContext {
    VANTREL_OBJECT(BuildingFreeBoostClickerContext)
public:
    /// The running construction. Empty for turrets, gates and robots, because the player can't finish them for free.
    Child<JobContext> Job;
    /// True if the bubble shows that the building is ready.
    BoolProperty BuildDone;
    /// Starts an effect on the finished building when this becomes true. This happens when the player has finished the
    /// work early, or taps the message that the building is ready.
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
