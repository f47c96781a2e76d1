#include "engine/audio/AudioSource.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/FrameStep.h"
#include "engine/application/EngineApplication.h"
#include "engine/nodes/ActiveComponents.h"

namespace vantrel {

VANTREL_TYPE(AudioSource, Component,
    FIELD(Clip),
    FIELD(IsLooped),
    FIELD(Volume),
    FIELD(Pitch),
    FIELD(PlaysAtOnce),
    FIELD(Mixer),
    FIELD(Group),
    METHOD(Play),
    METHOD(Stop))

static ActiveComponents<AudioSource>& Sources() {
    static auto& sources = *new ActiveComponents<AudioSource>();
    return sources;
}

void AudioSource::AdvanceAll() {
    const double seconds = EngineFrame::Current().UnscaledDeltaTime;
    std::vector<PlayingSound> heard;
    Sources().Each("Sound", [&](AudioSource& source) { source.Advance(seconds, heard); });
    // Play nothing while the game isn't visible.
    if (!EngineApplication::IsSeen()) heard.clear();
    if (const auto output = SoundOutput::Current()) output->Play(heard);
}

// Run AdvanceAll() early in the frame. Code that runs later in the frame and reads Seconds() then gets the new time.
VANTREL_FRAME_STEP(PointerEvents, &AudioSource::AdvanceAll, -100)
VANTREL_FRAME_STEP(Reset, [] { Sources() = {}; })

void AudioSource::WhenEnabled() {
    Sources().Add(this);
    if (PlaysAtOnce) Play();
}

void AudioSource::WhenDisabled() {
    Sources().Remove(this);
    Stop();
}

void AudioSource::Add(const Link<AudioClip>& clip, double seconds, bool isOneShot) {
    static int64_t lastId = 0;
    if (clip && IsActive()) _sounds.push_back({++lastId, clip, seconds, isOneShot});
}

void AudioSource::Play() {
    std::erase_if(_sounds, [](const Sound& sound) { return !sound.isOneShot; });
    // A sound that is played backwards starts at its end.
    _seconds = Clip && Pitch < 0 ? Clip->Length() : 0;
    const bool isOneShot = false;
    Add(Clip, _seconds, isOneShot);
}

void AudioSource::PlayOneShot(const Link<AudioClip>& clip) {
    Add(clip, clip && Pitch < 0 ? clip->Length() : 0, /*isOneShot=*/true);
}

void AudioSource::Stop() {
    _sounds.clear();
    _seconds = 0;
}

void AudioSource::SetSeconds(float seconds) {
    _seconds = std::clamp(seconds, 0.0f, Clip ? Clip->Length() : 0);
    for (auto& sound : _sounds)
        if (!sound.isOneShot) sound.seconds = _seconds;
}

/// Advances the positions of all sounds by this time. Removes the finished sounds, and adds those that can be heard to
/// `heard`.
void AudioSource::Advance(double seconds, std::vector<PlayingSound>& heard) {
    const float gain = Volume * (Mixer ? Mixer->Gain(Group) : 1);
    // Advances one sound. Returns true if it is finished.
    const auto advanceSound = [&](Sound& sound) {
        const double length = sound.clip ? sound.clip->Length() : 0;
        // `PlayOneShot` plays a sound only once, even if the source repeats its own clip.
        const bool isLooped = IsLooped && !sound.isOneShot && length > 0;
        sound.seconds += seconds * Pitch;
        if (isLooped) sound.seconds -= std::floor(sound.seconds / length) * length;
        // With a negative pitch, the sound is played backwards, so it ends at 0.
        const bool isOver = !isLooped && (Pitch < 0 ? sound.seconds <= 0 : sound.seconds >= length);
        // `_seconds` is the position in `Clip`. The sounds of `PlayOneShot` don't change it.
        if (!sound.isOneShot) _seconds = isOver ? 0 : sound.seconds;
        if (!isOver && gain > 0 && sound.clip->Samples())
            heard.push_back({sound.id, sound.clip->Samples(), sound.seconds, Pitch, gain, isLooped});
        return isOver;
    };
    std::erase_if(_sounds, advanceSound);
}

}
