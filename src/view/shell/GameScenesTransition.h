#pragma once

#include "engine/animation/Animator.h"
#include "view/fx/AnimationStates.h"
#include "viewmodel/common/TransitionModifiersManager.h"

namespace vantrel {

/// Covers the change from one view of the main scene to the other by an animation: the change is made when the state
/// `StateName` of its node's animator ends. That one tells of it by an `AnimationStatesCallback`.
class GameScenesTransition : public Implements<Component, ITransition> {
    VANTREL_OBJECT(GameScenesTransition)
    String StateName;

    void RunTransition(Action<> callback) override;

protected:
    void WhenStarted() override;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    void OnExit(const AnimatorStateInfo& state);
    Action<> _callback;
};

}
