#pragma once

#include <optional>

#include "base/Enum.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/StateBehaviour.h"

namespace vantrel {

/// A trigger is a truth value that the change of state that it causes sets back.
VANTREL_ENUM(AnimatorParameterKind, int32_t, Bool = 0, Integer = 1, Float = 2, Trigger = 3)

class AnimatorParameter final : public Object {
    VANTREL_OBJECT(AnimatorParameter)
    String Name;
    AnimatorParameterKind Kind = AnimatorParameterKind::Bool;
    double Value = 0;  // at first; 1 for true
};

VANTREL_ENUM(AnimatorTest, int32_t, Is = 0, IsNot = 1, Above = 2, Below = 3)

class AnimatorCondition final : public Object {
    VANTREL_OBJECT(AnimatorCondition)
    String Parameter;
    AnimatorTest Test = AnimatorTest::Is;
    double Value = 1;
};

/// A change of state by itself, once all its conditions hold.
class AnimatorTransition final : public Object {
    VANTREL_OBJECT(AnimatorTransition)
    String To;
    List<Ref<AnimatorCondition>> When = List<Ref<AnimatorCondition>>::New();
    /// Not before the state has played so many times: 1 is its end.
    std::optional<float> After;
    /// How long it takes, as a share of the length of the state that is left.
    float Fade = 0;
};

class AnimatorState final : public Object {
    VANTREL_OBJECT(AnimatorState)
    String Name;
    Link<AnimationClip> Clip;  // without one it lasts a second
    float Speed = 1;
    List<Ref<AnimatorTransition>> Transitions = List<Ref<AnimatorTransition>>::New();
    /// Each animator has its own copies.
    List<Ref<StateBehaviour>> Behaviours = List<Ref<StateBehaviour>>::New();

    float Length() const;
};

class AnimatorLayer final : public Object {
    VANTREL_OBJECT(AnimatorLayer)
    String Name = "Base";
    /// It begins with the first.
    List<Ref<AnimatorState>> States = List<Ref<AnimatorState>>::New();
    /// From any state but the one that they lead to.
    List<Ref<AnimatorTransition>> Transitions = List<Ref<AnimatorTransition>>::New();
};

/// The states of an animator, which many can share. "Animations/Door.yaml":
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
    /// What a later one sets goes before the earlier ones.
    List<Ref<AnimatorLayer>> Layers = List<Ref<AnimatorLayer>>::New();

    /// Each once, in the order of the states.
    List<Link<AnimationClip>> Clips() const;
};

}
