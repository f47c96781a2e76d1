/*
 * Searches an animator's clips by name to tell whether one exists and how long it lasts.
 */
#include "view/fx/AnimationStates.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AnimationStatesCallback, StateBehaviour)

static Link<AnimationClip> FindClip(const Animator& animator, const String& name) {
    // If several clips share the name, the first one counts. Without a match, the link is null.
    return animator.Clips().FirstOrDefault([&](const Link<AnimationClip>& clip) { return clip->Name() == name; });
}
float AnimationHelper::GetAnimationClipLength(const Animator& animator, const String& clipName) {
    const auto clip = FindClip(animator, clipName);
    return clip ? clip->Length() : 0;
}
bool AnimationHelper::HasClip(const Animator& animator, const String& clipName) {
    return static_cast<bool>(FindClip(animator, clipName));
}
// Clips of 1 and 0.5 seconds give 1.5.
float AnimationHelper::GetAllAnimationsLength(const Animator& animator) {
    float length = 0;
    for (const auto& clip : animator.Clips()) length += clip->Length();
    return length;
}

}
