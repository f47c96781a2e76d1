#pragma once

#include "engine/animation/Animator.h"
#include "engine/input/PointerEvent.h"
#include "engine/nodes/NodeEvent.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

class AnimationHelper {
public:
    /// 0 when there is no such clip.
    static float GetAnimationCliplength(const Animator& animator, const String& clipName);
    static bool HasClip(const Animator& animator, const String& clipName);
    static float GetAllAnimationslength(const Animator& animator);
    static bool IsCurrent(Animator& animator, const String& state) { return animator.CurrentState().Name == state; }
    static float GetNormalizedTime(Animator& animator) { return animator.CurrentState().NormalizedTime; }
};

/// Lets animators go on where they were after their node was switched off.
class AnimationPause : public Component {
    VANTREL_OBJECT(AnimationPause)
    List<Link<Animator>> Animators = List<Link<Animator>>::New();

    void Pause();
    void Play();
    /// Before them.
    int32_t HookOrder() const noexcept override { return -1; }

protected:
    void WhenEnabled() override { RestoreAnimState(); }
    void WhenDisabled() override { SaveAnimState(); }

private:
    void SaveAnimState();
    void RestoreAnimState();

    std::vector<std::pair<Link<Animator>, AnimatorStateInfo>> _paused;
};

/// Shows a state of something that has numbered ones.
class IStateSetter : public Interface {
public:
    virtual void SetState(int32_t state) = 0;
};

class StateKey : public Object {
    VANTREL_OBJECT(StateKey)
    int32_t State = 0;
    String Name;
};

/// By a state of its animators for each, or by a truth value of theirs.
class AnimationStateSetter : public Implements<AnimationPause, IStateSetter> {
    VANTREL_OBJECT(AnimationStateSetter)
    List<Ref<StateKey>> AvailableStates;
    List<Ref<StateKey>> AvailableStateParams;

    void SetState(int32_t state) override;
    /// The animators go over to it by themselves.
    void SetStateDeferred(int32_t state);
    void PlayState(const String& name);
};

/// Animations that can be switched off by their component.
class IAnimatorControl : public Interface {
public:
    virtual bool EnabledAnimationControl() const = 0;
    virtual void SetEnabledAnimationControl(bool enabled) = 0;
};

/// Switches a parameter of its node's animator on from time to time, for a while, and sets another to some number.
class AnimationTimer : public Implements<Component, IAnimatorControl> {
    VANTREL_OBJECT(AnimationTimer)
    // Seconds.
    float MinRandomValue = 0;
    float MaxRandomValue = 0;
    float WaitTime = 1;
    String BoolName;
    String IntPropertyName;
    int32_t MaxIntPropertyValue = 0;
    int32_t DefaultIntValue = 0;

    /// Anew, with the default number first.
    void PlayDefaultAnimation();
    bool EnabledAnimationControl() const override { return IsEnabled(); }
    void SetEnabledAnimationControl(bool enabled) override { SetEnabled(enabled); }

protected:
    void WhenEnabled() override;

private:
    Routine Run(bool beginsWithDefault);
};

/// Plays one clip after another, at random, with pauses.
class AnimationRandom : public Component {
    VANTREL_OBJECT(AnimationRandom)
    List<Link<AnimationClip>> Animations;
    // Seconds.
    float MinRandomValue = 0;
    float MaxRandomValue = 0;

protected:
    void WhenEnabled() override;

private:
    Routine Run();
};

/// Gives an animator numbers at random whenever it is enabled, and lets others follow its states.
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
        int32_t MaxValue = 0;  // not reached
        /// How likely each number from 0 on is; then the lower bound doesn't count.
        List<int32_t> RandomFactors;
    };
    Link<vantrel::Animator> Animator;
    bool Crossfade = false;
    List<Ref<PlayAnotherState>> PlayAnother;
    List<Ref<RandomValue>> RandomValues;

    void ApplyRandom();
    /// A mark of its clips.
    void AnimationStateStarted(const String& stateName);

protected:
    void WhenEnabled() override { ApplyRandom(); }
};

/// Begins somewhere within its state, once.
class AnimationRandomStart : public StateBehaviour {
    VANTREL_OBJECT(AnimationRandomStart)
    void OnEnter(Animator& animator, const AnimatorStateInfo& state) override;

private:
    bool _statePlayed = false;
};

/// Tells of its state.
class AnimationStatesCallback : public StateBehaviour {
    VANTREL_OBJECT(AnimationStatesCallback)
    Notice<const AnimatorStateInfo&> Enter, Update, Exit;

    void OnEnter(Animator&, const AnimatorStateInfo& state) override { Enter.Raise(state); }
    void OnUpdate(Animator&, const AnimatorStateInfo& state) override { Update.Raise(state); }
    void OnExit(Animator&, const AnimatorStateInfo& state) override { Exit.Raise(state); }
};

/// Sets a number at random when its state begins.
class AnimatorRandomTransition : public StateBehaviour {
    VANTREL_OBJECT(AnimatorRandomTransition)
    String ParameterName;
    int32_t MinRandomValue = 0;
    int32_t MaxRandomValue = 0;
    void OnEnter(Animator& animator, const AnimatorStateInfo& state) override;
};

/// Switches nodes when its animator enters or leaves certain states.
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

/// Shows nodes and enables components as long as a mark is the last one.
class EnableByEvent : public Component {
    VANTREL_OBJECT(EnableByEvent)
    String ActiveString;
    List<Link<SceneNode>> ObjectsToHide;
    List<Link<Component>> ComponentsToHide;

    void UnitEvent(const String& stateName);
};

/// Plays an animation state when its node is tapped, and tells when it is over.
class UUIPlayAnimationOnClick : public Implements<Component, ITakesPointerClick> {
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

/// Lets the end of a progress be an animation: the bar is full when that begins.
class ProgressAnimatorModifierStateMachine : public Component {
    VANTREL_OBJECT(ProgressAnimatorModifierStateMachine)
    /// The nearest below if absent.
    Link<vantrel::Animator> Animator;
    String FinishAnimName;
    bool StopAnimationAfterPlay = true;

    /// How fast the bar grows, or nothing while the animation plays. Seconds and a part from 0 to 1.
    std::optional<float> SpeedOf(float leftTime, float value);
    void OnFinish() { PlayEnd(0); }

protected:
    void WhenCreated() override;

private:
    void PlayEnd(float fromSecond);
    bool _isFinished = false;
};

}
