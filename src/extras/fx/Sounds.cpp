/*
 * Controls sounds from scene components: it hands tweeners to the sound mixer, plays assets after
 * random pauses, fades sound groups and fits an engine's sound to its speed. For a group,
 * `GroupSound` reports when it is enabled or disabled to `Count`, which finds the controller by
 * name in a shared map and lets it fade the mixer parameter. The controller must have started by
 * then, because `WhenStarted` fills this map.
 */
#include "extras/fx/Sounds.h"

#include "base/Register.h"
#include "engine/nodes/Transform.h"
#include "engine/nodes/Waits.h"
#include "system/Random.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("Sounds");

VANTREL_TYPE(TweenMixerPreset, Component, FIELD(TweenMixer))
VANTREL_TYPE(AudioPlayRandomiser, Component, FIELD(Asset), FIELD(PlayDelayMin), FIELD(PlayDelayMax), FIELD(Loop))
VANTREL_TYPE(SoundGroupController, Component, FIELD(GroupName), FIELD(Curve))
VANTREL_TYPE(GroupSound, Component, FIELD(GroupName))
VANTREL_TYPE(VehicleSoundControl, Component,
    FIELD(AudioSrc), FIELD(AdjustVolume), FIELD(MaxVolume), FIELD(MinVolume), FIELD(IncreaseVolumeSpeed),
    FIELD(DecreaseVolumeSpeed), FIELD(AdjustPitch), FIELD(MaxPitch), FIELD(MinPitch), FIELD(IncreasePitchSpeed),
    FIELD(DecreasePitchSpeed), FIELD(MaxDistance))

void TweenMixerPreset::WhenStarted() {
    const auto controller = SoundMixerController::Instance();
    if (controller && TweenMixer) controller->AddTweener(TweenMixer);
}

void AudioPlayRandomiser::WhenEnabled() {
    if (!Asset) Asset = Node()->Get<SoundAsset>();
    if (Asset) StartRoutine(PlayLater());
}
/// Plays the sound after a random time. With `Loop`, repeats this forever.
Routine AudioPlayRandomiser::PlayLater() {
    do {
        // If `PlayDelayMax` isn't greater than `PlayDelayMin`, the pause is exactly
        // `PlayDelayMin`, so 3 and 3 give 3 seconds.
        const int32_t seconds =
            PlayDelayMin + (PlayDelayMax > PlayDelayMin ? System::Random().Next(PlayDelayMax - PlayDelayMin) : 0);
        co_yield New<WaitForSeconds>(static_cast<float>(seconds));
        Asset->Play();
    } while (Loop);
}

namespace {
std::map<String, Link<SoundGroupController>>& Groups() {
    // This map is never deleted, so controllers that are destroyed while the program exits can
    // still use it.
    static auto& groups = *new std::map<String, Link<SoundGroupController>>();
    return groups;
}
}

void SoundGroupController::WhenStarted() {
    Groups()[GroupName] = this;
    Apply();
}
void SoundGroupController::WhenDestroyed() {
    // A later controller with the same name replaces the entry. Destroying the older one must not
    // remove its successor.
    if (const auto known = Groups().find(GroupName); known != Groups().end() && known->second == this)
        Groups().erase(known);
}
void SoundGroupController::Count(const String& group, int32_t change) {
    const auto known = Groups().find(group);
    if (known == Groups().end()) return Log.Error("SoundGroupController wasn't found. Maybe it's not initialized yet");
    known->second->_count += change;
    known->second->Apply();
}
void SoundGroupController::Apply() const {
    // A count of 0 bypasses `Curve` and gives 1, whatever the curve contains.
    if (const auto controller = SoundMixerController::Instance())
        controller->TweenParam(GroupName, _count == 0 ? 1 : Curve->Evaluate(static_cast<float>(_count)), 0.5f);
}

void VehicleSoundControl::WhenCreated() {
    if (!AudioSrc) AudioSrc = Node()->Get<AudioSource>();
    if (!AudioSrc) Log.WarnFormat("Vehicle Sound Control has no audio source: {0}", *this);
    _position = Node()->Transform()->Position();
}
/// Adapts the sound of the engine to the speed of the vehicle. A faster vehicle is louder and has a higher pitch.
void VehicleSoundControl::EachPhysicsStep() {
    const auto position = Node()->Transform()->Position();
    const float distance = (position - _position).Length();
    // Do this even without an audio source. Otherwise, a source assigned later would first see the
    // whole distance travelled until then as one step.
    _position = position;
    // The speed relative to `MaxDistance`, at most 1.
    const float speed = std::min(distance / std::max(MaxDistance, 1e-6f), 1.0f);
    if (!AudioSrc) return;
    // Moves `value` closer to the value that belongs to the speed, but at most by the step `up` or `down`.
    const auto approach = [speed](float& value, float min, float max, float up, float down) {
        const float target = min + (max - min) * speed;
        // `min` and `max` stop the value at the target. With an `up` of 0.05, a volume of 0.98 and
        // a target of 1 give 1, not 1.03.
        value = target > value ? std::min(value + up, target) : std::max(value - down, target);
    };
    if (AdjustVolume) approach(AudioSrc->Volume, MinVolume, MaxVolume, IncreaseVolumeSpeed, DecreaseVolumeSpeed);
    if (AdjustPitch) approach(AudioSrc->Pitch, MinPitch, MaxPitch, IncreasePitchSpeed, DecreasePitchSpeed);
}

}
