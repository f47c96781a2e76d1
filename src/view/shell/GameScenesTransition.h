#pragma once

#include "engine/animation/Animator.h"
#include "view/fx/AnimationStates.h"
#include "viewmodel/common/TransitionModifiersManager.h"

namespace vantrel {

/// Hides the change between the base and the map behind an animation. The state `StateName` of the node's animator
/// covers the screen. When this state ends, the base or the map is opened. The state needs an
/// `AnimationStatesCallback`, which reports its end.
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
