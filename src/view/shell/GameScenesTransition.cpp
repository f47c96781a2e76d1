#include "view/shell/GameScenesTransition.h"

#include "base/Register.h"
#include "core/Locator.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(GameScenesTransition, Component, FIELD(StateName))

void GameScenesTransition::WhenEnabled() {
    Service<TransitionModifiersManager>()->AddTransitionModifier(Ref<ITransition>(this));
}
void GameScenesTransition::WhenDisabled() {
    Service<TransitionModifiersManager>()->RemoveTransitionModifier(Ref<ITransition>(this));
    // `_callback` switches between the base and the map at the end of the animation. A disabled node isn't animated, so
    // the end would never come. Switch now instead.
    std::exchange(_callback, nullptr).SafeInvoke();
}
void GameScenesTransition::WhenStarted() {
    for (const auto& state : Node()->Get<Animator>()->Behaviours<AnimationStatesCallback>())
        state->Exit.Subscribe({this, &GameScenesTransition::OnExit});
}

void GameScenesTransition::RunTransition(Action<> callback) {
    // If an earlier switch between the base and the map still waits for its animation, do it now.
    std::exchange(_callback, std::move(callback)).SafeInvoke();
    Node()->Get<Animator>()->Play(StateName, 0, 0.0f);
}
void GameScenesTransition::OnExit(const AnimatorStateInfo& state) {
    if (state.Name == StateName) std::exchange(_callback, nullptr).SafeInvoke();
}

}
