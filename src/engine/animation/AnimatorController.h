#pragma once

#include <optional>

#include "base/Enum.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/StateBehaviour.h"

namespace vantrel {

/// A `Trigger` is like a `Bool`, but becomes false after it has caused a transition.
VANTREL_ENUM(AnimatorParameterKind, int32_t, Bool = 0, Integer = 1, Float = 2, Trigger = 3)

class AnimatorParameter final : public Object {
    VANTREL_OBJECT(AnimatorParameter)
    String Name;
    AnimatorParameterKind Kind = AnimatorParameterKind::Bool;
    double Value = 0;  // the initial value; 1 means true
};

VANTREL_ENUM(AnimatorTest, int32_t, Is = 0, IsNot = 1, Above = 2, Below = 3)

class AnimatorCondition final : public Object {
    VANTREL_OBJECT(AnimatorCondition)
    String Parameter;
    AnimatorTest Test = AnimatorTest::Is;
    double Value = 1;
};

/// An automatic change to the state `To`. It happens when the old state has played for the time `After` and all
/// conditions in `When` are true.
class AnimatorTransition final : public Object {
    VANTREL_OBJECT(AnimatorTransition)
    String To;
    List<Ref<AnimatorCondition>> When = List<Ref<AnimatorCondition>>::New();
    /// The earliest time for the transition, in repetitions of the old state. With 1, the old state is first played to
    /// its end. If no time is set, the transition only depends on the conditions.
    std::optional<float> After;
    /// The duration of the transition, relative to the length of the old state.
    float Fade = 0;
};

class AnimatorState final : public Object {
    VANTREL_OBJECT(AnimatorState)
    String Name;
    Link<AnimationClip> Clip;  // if null, the state lasts one second
    float Speed = 1;
    List<Ref<AnimatorTransition>> Transitions = List<Ref<AnimatorTransition>>::New();
    /// Objects with code for this state. Each animator creates its own copies of them.
    List<Ref<StateBehaviour>> Behaviours = List<Ref<StateBehaviour>>::New();

    float Length() const;
};

class AnimatorLayer final : public Object {
    VANTREL_OBJECT(AnimatorLayer)
    String Name = "Base";
    /// The first state is the initial one.
    List<Ref<AnimatorState>> States = List<Ref<AnimatorState>>::New();
    /// Transitions that are possible from all states.
    List<Ref<AnimatorTransition>> Transitions = List<Ref<AnimatorTransition>>::New();
};

/// The states of an animator, and the conditions for changing between them. Several animators can share a controller.
/// This is "Animations/Door.yaml". The door opens when code sets the parameter `IsOpen` to true:
///
///     AnimatorController:
///       Parameters:
///         - {Name: IsOpen}
///       Layers:
///         - States:
///             - {Name: Shut, Clip: Animations/Shut, Transitions: [{To: Open, When: [{Parameter: IsOpen}]}]}
///             - {Name: Open, Clip: Animations/Open, Behaviours: [!AnimationStatesCallback {}]}
class AnimatorController final : public EngineAsset {
    VANTREL_OBJECT(AnimatorController)
    List<Ref<AnimatorParameter>> Parameters = List<Ref<AnimatorParameter>>::New();
    /// All layers play at the same time, for example one for movement and one for colours. If two layers change the
    /// same value, the later layer replaces the value of the earlier one.
    List<Ref<AnimatorLayer>> Layers = List<Ref<AnimatorLayer>>::New();

    /// Returns the clips in the order of the states, without duplicates.
    List<Link<AnimationClip>> Clips() const;
};

}
