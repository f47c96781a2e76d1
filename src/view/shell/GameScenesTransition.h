#pragma once

#include "engine/animation/Animator.h"
#include "view/fx/AnimationStates.h"
#include "viewmodel/common/TransitionModifiersManager.h"

namespace vantrel {

/// Hides the change between the base and the map behind an animation. The change is made when the state `StateName` of
/// the node's animator ends. This state needs an `AnimationStatesCallback`.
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
