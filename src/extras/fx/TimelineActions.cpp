#include "extras/fx/TimelineActions.h"

#include "base/Register.h"
#include "engine/animation/Animator.h"

namespace vantrel {

VANTREL_TYPE(TimelineAction, Component, "Assets.Mobile.View.Common.TimelineAction", METHOD(DoAction))
VANTREL_TYPE(AnimationComponentsController::Item, Object,
    "Assets.Mobile.View.Common.AnimationComponentsController+Item",
    FIELD(Target, "Component"), FIELD(ActivateString), FIELD(DisableString))
VANTREL_TYPE(AnimationComponentsController, TimelineAction, "Assets.Mobile.View.Common.AnimationComponentsController",
    FIELD(Components))
VANTREL_TYPE(AnimationNodesController::Item, Object, "Assets.Mobile.View.Common.AnimationNodesController+Item",
    FIELD(Target, "Node"), FIELD(ActivateString), FIELD(DisableString))
VANTREL_TYPE(AnimationNodesController, TimelineAction, "Assets.Mobile.View.Common.AnimationNodesController",
    FIELD(Nodes))
VANTREL_TYPE(PlaySoundTimelineAction::AnimationSoundListItem, Object,
    "Assets.Mobile.View.Common.PlaySoundTimelineAction+AnimationSoundListItem",
    FIELD(SoundAsset), FIELD(ActivateString))
VANTREL_TYPE(PlaySoundTimelineAction, TimelineAction, "Assets.Mobile.View.Common.PlaySoundTimelineAction",
    FIELD(Sounds), FIELD(SingleSoundPerMoment), FIELD(StopOnDisable))
VANTREL_TYPE(AnimationSoundsController::AudioClipListItem, Object,
    "Assets.Mobile.View.Common.AnimationSoundsController+AudioClipListItem", FIELD(AudioClip), FIELD(ActivateString))
VANTREL_TYPE(AnimationSoundsController, TimelineAction, "Assets.Mobile.View.Common.AnimationSoundsController",
    FIELD(AudioClips), FIELD(PlaySound))
VANTREL_TYPE(AnimatorPropertySetter, Component, "Assets.Mobile.View.Common.AnimatorPropertySetter",
    FIELD(ParameterName), METHOD(SetParameter))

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
