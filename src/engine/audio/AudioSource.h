#pragma once

#include <vector>

#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundOutput.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Plays sounds. They continue at normal speed if the game's time is stopped or slower, see `Engine::SetTimeScale`.
/// Disabling the component stops them.
class AudioSource final : public Component {
    VANTREL_OBJECT(AudioSource)
public:
    Link<AudioClip> Clip;
    bool IsLooped = false;
    float Volume = 1;
    /// The speed, which also changes the pitch. A negative value plays the sound backwards.
    float Pitch = 1;
    /// If true, the clip starts each time the component is enabled.
    bool PlaysAtOnce = false;
    Link<AudioMixer> Mixer;
    /// The group of the mixer that the sounds belong to.
    String Group;

    /// Plays the clip from the beginning.
    void Play();
    /// Plays another sound once. Other sounds continue.
    void PlayOneShot(const Link<AudioClip>& clip);
    /// Stops all sounds.
    void Stop();
    bool IsPlaying() const noexcept { return !_sounds.empty(); }

    /// The position in the clip, in seconds.
    float Seconds() const noexcept { return static_cast<float>(_seconds); }
    void SetSeconds(float seconds);

    static void AdvanceAll();

private:
    struct Sound {
        int64_t id;
        Link<AudioClip> clip;
        double seconds;
        bool isOneShot;
    };

    void Add(const Link<AudioClip>& clip, double seconds, bool isOneShot);
    void Advance(double seconds, std::vector<PlayingSound>& heard);
    void WhenEnabled() override;
    void WhenDisabled() override;

    std::vector<Sound> _sounds;
    double _seconds = 0;  // the position in the clip, even if it isn't playing yet
};

}
