#include "extras/fx/TimelineActions.h"

#include "base/Register.h"
#include "engine/animation/Animator.h"

namespace vantrel {

VANTREL_TYPE(TimelineAction, Component, METHOD(DoAction))
VANTREL_TYPE(AnimationComponentsController::Item, Object,
    FIELD(Target, "Component"), FIELD(ActivateString), FIELD(DisableString))
VANTREL_TYPE(AnimationComponentsController, TimelineAction, FIELD(Components))
VANTREL_TYPE(AnimationNodesController::Item, Object,
    FIELD(Target, "Node"), FIELD(ActivateString), FIELD(DisableString))
VANTREL_TYPE(AnimationNodesController, TimelineAction, FIELD(Nodes))
VANTREL_TYPE(PlaySoundTimelineAction::AnimationSoundListItem, Object, FIELD(SoundAsset), FIELD(ActivateString))
VANTREL_TYPE(PlaySoundTimelineAction, TimelineAction, FIELD(Sounds), FIELD(SingleSoundPerMoment), FIELD(StopOnDisable))
VANTREL_TYPE(AnimationSoundsController::AudioClipListItem, Object, FIELD(AudioClip), FIELD(ActivateString))
VANTREL_TYPE(AnimationSoundsController, TimelineAction, FIELD(AudioClips), FIELD(PlaySound))
VANTREL_TYPE(AnimatorPropertySetter, Component, FIELD(ParameterName), METHOD(SetParameter))

void AnimationComponentsController::DoAction(const String& mark) {
    for (const auto& item : Components)
        if (const auto on = item->At(mark)) item->Target->SetEnabled(*on);
}
void AnimationNodesController::DoAction(const String& mark) {
    for (const auto& item : Nodes)
        if (const auto on = item->At(mark)) item->Target->SetActive(*on);
}

/// Plays the sounds that belong to an event of the animation. `mark` is the text of this event. If
/// `SingleSoundPerMoment` is true, stops the sounds of all other events.
void PlaySoundTimelineAction::DoAction(const String& mark) {
    for (const auto& item : Sounds) {
        if (!item->SoundAsset) continue;
        if (item->ActivateString == mark)
            item->SoundAsset->PlayOneShot();
        else if (SingleSoundPerMoment)
            item->SoundAsset->Stop();
    }
}
void PlaySoundTimelineAction::WhenDisabled() {
    if (!StopOnDisable) return;
    for (const auto& item : Sounds)
        if (item->SoundAsset) item->SoundAsset->Stop();
}

/// Plays the audio clip that belongs to an event of the animation. `mark` is the text of this event. All clips share
/// one sound, so first put the clip into this sound and then play it.
void AnimationSoundsController::DoAction(const String& mark) {
    const auto player = PlaySound ? PlaySound : Node()->Get<vantrel::PlaySound>();
    const auto sound = player ? player->Asset() : nullptr;
    if (!sound) return;
    for (const auto& item : AudioClips) {
        if (!item->AudioClip || item->ActivateString != mark) continue;
        sound->Clip = item->AudioClip;
        player->Play();
    }
}

void AnimatorPropertySetter::SetParameter(int32_t value) {
    if (const auto animator = Node()->Get<Animator>()) animator->SetInteger(ParameterName, value);
}

}
