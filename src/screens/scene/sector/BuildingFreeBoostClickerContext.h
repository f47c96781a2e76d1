#pragma once

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SceneObject;

/// The bubble over a building that lets the player finish it for nothing, and later tells that it is done.
class BuildingFreeBoostClickerContext : public RefreshableContext {
    VANTREL_OBJECT(BuildingFreeBoostClickerContext)
public:
    BoolProperty FreeBoost;
    BoolProperty BuildDone;
    /// Hides the bubble until there is work again.
    BoolProperty TriggerHide;

    void Set(const UserRef<SceneObject>& building);
    void OnFreeBoostClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void RefreshBoost(const UserReadGuard& user, const Ref<SceneObject>& building);
    /// Runs the command of a tap, one at a time.
    template <class TCmd>
    void Run(const Ref<TCmd>& cmd);

    UserRef<SceneObject> _building;
    bool _isRunning = false;
};

}
