#pragma once

#include "engine/animation/Animator.h"
#include "engine/input/PointerEvent.h"
#include "engine/nodes/NodeEvent.h"
#include "view/fx/AnimationStates.h"

namespace vantrel {

/// Makes animators continue where they were before their node was deactivated.
class AnimationPause : public Component {
    VANTREL_OBJECT(AnimationPause)
    List<Link<Animator>> Animators = List<Link<Animator>>::New();

    void Pause();
    void Play();
    /// Returns -1, so that `WhenDisabled` of this component runs before that of the animators. When their node is
    /// deactivated, the animators forget what they were playing, so `SaveAnimState` must run first.
    int32_t HookOrder() const noexcept override { return -1; }

protected:
    void WhenEnabled() override { RestoreAnimState(); }
    void WhenDisabled() override { SaveAnimState(); }

private:
    void SaveAnimState();
    void RestoreAnimState();

    std::vector<std::pair<Link<Animator>, AnimatorStateInfo>> _paused;
};

/// A component that shows the state of an object, for example by playing an animation. `AnimationStateBinding` passes
/// the state as a number.
class IStateSetter : public Interface {
public:
    virtual void SetState(int32_t state) = 0;
};

/// The name of the animation or of the animator's parameter that shows a state.
class StateKey : public Object {
    VANTREL_OBJECT(StateKey)
    int32_t State = 0;
    String Name;
};

/// Shows the state of an object by animations. `SetState` starts the animation of the new state immediately.
/// `SetStateDeferred` lets the animators choose the moment, for example the end of the current animation.
class AnimationStateSetter : public Implements<AnimationPause, IStateSetter> {
    VANTREL_OBJECT(AnimationStateSetter)
    List<Ref<StateKey>> AvailableStates;
    List<Ref<StateKey>> AvailableStateParams;

    void SetState(int32_t state) override;
    /// `AvailableStateParams` names a `bool` parameter for each state. Sets the parameter of the new state to true and
    /// all others to false. The animators then change to the animation of the new state by themselves.
    void SetStateDeferred(int32_t state);
    void PlayState(const String& name);
};

/// Starts animations from time to time, for example so that a figure moves now and then. After each random pause, it
/// changes two parameters of the node's animator, which then chooses the animation. `IntPropertyName` is set to a
/// random number, and `BoolName` is true for `WaitTime` seconds. Each of the two names can be empty.
class AnimationTimer : public Implements<Component, IAnimatorControl> {
    VANTREL_OBJECT(AnimationTimer)
    // The shortest and the longest pause, and the time for which `BoolName` stays true, all in seconds.
    float MinRandomValue = 0;
    float MaxRandomValue = 0;
    float WaitTime = 1;
    String BoolName;
    String IntPropertyName;
    int32_t MaxIntPropertyValue = 0;  // the random number is always smaller
    int32_t DefaultIntValue = 0;

    /// Restarts the timer. After the first pause, `IntPropertyName` is set to `DefaultIntValue`, which stands for the
    /// default animation. After all later pauses, it is set to a random number again.
    void PlayDefaultAnimation();
    bool EnabledAnimationControl() const override { return IsEnabled(); }
    void SetEnabledAnimationControl(bool enabled) override { SetEnabled(enabled); }

protected:
    void WhenEnabled() override;

private:
    Routine Run(bool beginsWithDefault);
};

/// Plays random clips with random pauses in between.
class AnimationRandom : public Component {
    VANTREL_OBJECT(AnimationRandom)
    List<Link<AnimationClip>> Animations;
    // The shortest and the longest pause between two clips, in seconds.
    float MinRandomValue = 0;
    float MaxRandomValue = 0;

protected:
    void WhenEnabled() override;

private:
    Routine Run();
};

/// Sets parameters of an animator to random numbers each time the node becomes active, so that the animation isn't
/// always the same. It can also start an animation of another animator when its own animator reaches the state
/// `PlayAfter`.
class AnimationRandomController : public Component {
    VANTREL_OBJECT(AnimationRandomController)
    class PlayAnotherState : public Object {
        VANTREL_OBJECT(PlayAnotherState)
        String PlayAfter;
        Link<vantrel::Animator> Target;
        String TargetState;
    };
    class RandomValue : public Object {
        VANTREL_OBJECT(RandomValue)
        String Name;
        int32_t MinValue = 0;
        int32_t MaxValue = 0;  // the random number is always smaller
        /// The weights of the numbers 0, 1, 2 and so on. With the weights 1 and 3, the number 1 is chosen three times
        /// as often as 0. If there are weights, the numbers start at 0 instead of `MinValue`.
        List<int32_t> RandomFactors;
    };
    Link<vantrel::Animator> Animator;
    bool Crossfade = false;
    List<Ref<PlayAnotherState>> PlayAnother;
    List<Ref<RandomValue>> RandomValues;

    void ApplyRandom();
    /// Events in the clips call this function when a state begins. It starts the animations in `PlayAnother` that
    /// follow this state.
    void AnimationStateStarted(const String& stateName);

protected:
    void WhenEnabled() override { ApplyRandom(); }
};

/// Starts the animation of its state at a random position when the state begins for the first time. Later, the
/// animation starts at its beginning as usual.
class AnimationRandomStart : public StateBehaviour {
    VANTREL_OBJECT(AnimationRandomStart)
    void OnEnter(Animator& animator, const AnimatorStateInfo& state) override;

private:
    bool _statePlayed = false;
};

/// Sets a parameter of the animator to a random number when its animation state begins. The animator can choose the
/// next state by this number.
class AnimatorRandomTransition : public StateBehaviour {
    VANTREL_OBJECT(AnimatorRandomTransition)
    String ParameterName;
    int32_t MinRandomValue = 0;
    int32_t MaxRandomValue = 0;
    void OnEnter(Animator& animator, const AnimatorStateInfo& state) override;
};

/// Activates or deactivates nodes when the animator enters or leaves certain states.
class OnStateChangeActivator : public Component {
    VANTREL_OBJECT(OnStateChangeActivator)
    class Setting : public Object {
        VANTREL_OBJECT(Setting)
        List<String> States = List<String>::New();
        bool OnExit = false;
        bool Disable = false;
    };
    Link<vantrel::Animator> Animator;
    List<Ref<Setting>> Settings = List<Ref<Setting>>::New();
    List<Link<SceneNode>> Targets = List<Link<SceneNode>>::New();

protected:
    void WhenStarted() override;

private:
    void OnEnter(const AnimatorStateInfo& state) { OnChange(state.Name, /*isExit=*/false); }
    void OnExit(const AnimatorStateInfo& state) { OnChange(state.Name, /*isExit=*/true); }
    void OnChange(const String& state, bool isExit);
};

/// Shows nodes and components only during one state of an animation. Events in the animation call `UnitEvent` with the
/// name of the new state. In the state `ActiveString`, the nodes and components are shown. In all others, they are
/// hidden.
class EnableByEvent : public Component {
    VANTREL_OBJECT(EnableByEvent)
    String ActiveString;
    List<Link<SceneNode>> ObjectsToHide;
    List<Link<Component>> ComponentsToHide;

    void UnitEvent(const String& stateName);
};

/// Plays an animation when the node is tapped. Raises an event when the animation has finished.
class UUIPlayAnimationOnClick : public Implements<Component, IHandlesPointerClick> {
    VANTREL_OBJECT(UUIPlayAnimationOnClick)
    Link<Animator> TargetAnimator;
    String StateName;
    NodeEvent<> OnFinishedCallback{"UUIPlayAnimationOnClick.OnFinishedCallback"};

    void OnPointerClick(PointerEvent& event) override;

protected:
    void WhenStarted() override;

private:
    void OnExit(const AnimatorStateInfo& state);
};

/// Plays the final animation of a progress bar. The animation ends when the remaining time is over, so the bar must
/// already be full some seconds before. `ProgressAnimatorBinding` moves the bar with the speed that `SpeedOf` returns.
class ProgressAnimatorModifierStateMachine : public Component {
    VANTREL_OBJECT(ProgressAnimatorModifierStateMachine)
    /// If null, the component uses the first animator on its node or below.
    Link<vantrel::Animator> Animator;
    String FinishAnimName;
    bool StopAnimationAfterPlay = true;

    /// Returns how much progress the bar must make per second to be full when the final animation begins. `value` is
    /// the current progress, from 0 to 1. If it is already time for the final animation, plays it and returns null.
    std::optional<float> SpeedOf(float remainingTime, float value);
    void OnFinish() { PlayEnd(0); }

protected:
    void WhenCreated() override;

private:
    void PlayEnd(float fromSecond);
    bool _isFinished = false;
};

}
