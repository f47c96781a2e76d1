#pragma once

#include "engine/animation/Animator.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

class AnimationHelper {
public:
    /// Returns the length of a clip in seconds. Returns 0 if the animator has no clip with this name.
    static float GetAnimationClipLength(const Animator& animator, const String& clipName);
    static bool HasClip(const Animator& animator, const String& clipName);
    static float GetAllAnimationsLength(const Animator& animator);
    static bool IsCurrent(Animator& animator, const String& state) { return animator.CurrentState().Name == state; }
    static float GetNormalizedTime(Animator& animator) { return animator.CurrentState().NormalizedTime; }
};

/// A component whose animations can be turned off. For example, the buildings of the base don't move if the player has
/// disabled animations in the settings.
class IAnimatorControl : public Interface {
public:
    virtual bool EnabledAnimationControl() const = 0;
    virtual void SetEnabledAnimationControl(bool enabled) = 0;
};

/// Lets other code subscribe to the beginning, the updates and the end of an animation state.
class AnimationStatesCallback : public StateBehaviour {
    VANTREL_OBJECT(AnimationStatesCallback)
    Notice<const AnimatorStateInfo&> Enter, Update, Exit;

    void OnEnter(Animator&, const AnimatorStateInfo& state) override { Enter.Raise(state); }
    void OnUpdate(Animator&, const AnimatorStateInfo& state) override { Update.Raise(state); }
    void OnExit(Animator&, const AnimatorStateInfo& state) override { Exit.Raise(state); }
};

}
