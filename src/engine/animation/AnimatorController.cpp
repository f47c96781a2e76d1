/*
 * Registers the fields of the controller's data classes, and derives two things from this data:
 * the length of a state and the list of clips.
 */
#include "engine/animation/AnimatorController.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AnimatorParameter, Object, FIELD(Name), FIELD(Kind), FIELD(Value))
VANTREL_TYPE(AnimatorCondition, Object, FIELD(Parameter), FIELD(Test), FIELD(Value))
VANTREL_TYPE(AnimatorTransition, Object, FIELD(To), FIELD(When), FIELD(After), FIELD(Fade))
VANTREL_TYPE(AnimatorState, Object,
    FIELD(Name),
    FIELD(Clip),
    FIELD(Speed),
    FIELD(Transitions),
    FIELD(Behaviours))
VANTREL_TYPE(AnimatorLayer, Object, FIELD(Name), FIELD(States), FIELD(Transitions))
VANTREL_TYPE(AnimatorController, EngineAsset, FIELD(Parameters), FIELD(Layers))
VANTREL_TYPE(StateBehaviour, Object)

float AnimatorState::Length() const {
    const float length = Clip ? Clip->Length() : 0;
    // `Animator::AdvanceLayer` divides by this length, so it must not be 0. A clip without a
    // length therefore also counts as one second.
    return length > 0 ? length : 1;
}

List<Link<AnimationClip>> AnimatorController::Clips() const {
    auto clips = List<Link<AnimationClip>>::New();
    // A clip that several states share keeps the position of its first use.
    for (const auto& layer : Layers)
        for (const auto& state : layer->States)
            if (state->Clip && !clips.Contains(state->Clip)) clips.Add(state->Clip);
    return clips;
}

}
