#pragma once

#include "engine/animation/Animator.h"
#include "engine/input/PointerEvent.h"
#include "engine/nodes/NodeEvent.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

class AnimationHelper {
public:
    /// Returns the length of a clip in seconds. Returns 0 if the animator has no clip with this name.
    static float GetAnimationCliplength(const Animator& animator, const String& clipName);
    static bool HasClip(const Animator& animator, const String& clipName);
    static float GetAllAnimationslength(const Animator& animator);
    static bool IsCurrent(Animator& animator, const String& state) { return animator.CurrentState().Name == state; }
    static float GetNormalizedTime(Animator& animator) { return animator.CurrentState().NormalizedTime; }
};

/// Makes animators continue where they were before their node was deactivated.
class AnimationPause : public Component {
    VANTREL_OBJECT(AnimationPause)
    List<Link<Animator>> Animators = List<Link<Animator>>::New();

    void Pause();
    void Play();
    /// This component must run before the animators, because it saves their state before they are reset.
    int32_t HookOrder() const noexcept override { return -1; }

protected:
    void WhenEnabled() override { RestoreAnimState(); }
    void WhenDisabled() override { SaveAnimState(); }

private:
    void SaveAnimState();
    void RestoreAnimState();

    std::vector<std::pair<Link<Animator>, AnimatorStateInfo>> _paused;
};

/// Shows one of several numbered states.
class IStateSetter : public Interface {
public:
    virtual void SetState(int32_t state) = 0;
};

class StateKey : public Object {
    VANTREL_OBJECT(StateKey)
    int32_t State = 0;
    String Name;
};

/// Shows a state by playing an animation or by setting a `bool` parameter of the animators.
class AnimationStateSetter : public Implements<AnimationPause, IStateSetter> {
    VANTREL_OBJECT(AnimationStateSetter)
    List<Ref<StateKey>> AvailableStates;
    List<Ref<StateKey>> AvailableStateParams;

    void SetState(int32_t state) override;
    /// Sets only the parameters. The animators then change to the state on their own.
    void SetStateDeferred(int32_t state);
    void PlayState(const String& name);
};

/// A component whose animations can be turned off.
class IAnimatorControl : public Interface {
public:
    virtual bool EnabledAnimationControl() const = 0;
    virtual void SetEnabledAnimationControl(bool enabled) = 0;
};

/// From time to time sets a `bool` parameter of the node's animator to true for a while. Can also set another parameter
/// to a random number.
class AnimationTimer : public Implements<Component, IAnimatorControl> {
    VANTREL_OBJECT(AnimationTimer)
    // The shortest and the longest pause, and how long the parameter stays true, all in seconds.
    float MinRandomValue = 0;
    float MaxRandomValue = 0;
    float WaitTime = 1;
    String BoolName;
    String IntPropertyName;
    int32_t MaxIntPropertyValue = 0;
    int32_t DefaultIntValue = 0;

    /// Starts the timer again. The first number that it sets is `DefaultIntValue`. All others are random.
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

/// Sets random numbers in an animator each time the node becomes active. Can also start animations of other animators
/// after certain states.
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
        /// The probability of each number, beginning with 0. If this is set, `MinValue` is ignored.
        List<int32_t> RandomFactors;
    };
    Link<vantrel::Animator> Animator;
    bool Crossfade = false;
    List<Ref<PlayAnotherState>> PlayAnother;
    List<Ref<RandomValue>> RandomValues;

    void ApplyRandom();
    /// Events in the clips call this function when a state begins.
    void AnimationStateStarted(const String& stateName);

protected:
    void WhenEnabled() override { ApplyRandom(); }
};

/// Starts the animation of its state at a random position, but only the first time.
class AnimationRandomStart : public StateBehaviour {
    VANTREL_OBJECT(AnimationRandomStart)
    void OnEnter(Animator& animator, const AnimatorStateInfo& state) override;

private:
    bool _statePlayed = false;
};

/// Reports when its animation state begins, is updated and ends.
class AnimationStatesCallback : public StateBehaviour {
    VANTREL_OBJECT(AnimationStatesCallback)
    Notice<const AnimatorStateInfo&> Enter, Update, Exit;

    void OnEnter(Animator&, const AnimatorStateInfo& state) override { Enter.Raise(state); }
    void OnUpdate(Animator&, const AnimatorStateInfo& state) override { Update.Raise(state); }
    void OnExit(Animator&, const AnimatorStateInfo& state) override { Exit.Raise(state); }
};

/// Sets a parameter to a random number when its state begins.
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
    void OnEnter(const AnimatorStateInfo& state) { OnChange(state.Name, false); }
    void OnExit(const AnimatorStateInfo& state) { OnChange(state.Name, true); }
    void OnChange(const String& state, bool isExit);
};

/// Activates nodes and enables components while the last animation event is `ActiveString`. Despite their names, the
/// two lists are hidden only after other events.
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

/// Plays a final animation before the time of a progress bar ends. `ProgressAnimatorBinding` makes the bar faster, so
/// that the bar is full when this animation starts.
class ProgressAnimatorModifierStateMachine : public Component {
    VANTREL_OBJECT(ProgressAnimatorModifierStateMachine)
    /// If null, the component uses the first animator on its node or below.
    Link<vantrel::Animator> Animator;
    String FinishAnimName;
    bool StopAnimationAfterPlay = true;

    /// Returns by how much the bar grows per second. The length of the bar is 1. Returns null while the final animation
    /// is playing.
    std::optional<float> SpeedOf(float remainingTime, float value);
    void OnFinish() { PlayEnd(0); }

protected:
    void WhenCreated() override;

private:
    void PlayEnd(float fromSecond);
    bool _isFinished = false;
};

}
