#pragma once

#include <vector>

#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundOutput.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Plays sounds, in real time. They end when it is switched off.
class AudioSource final : public Component {
    VANTREL_OBJECT(AudioSource)
public:
    Link<AudioClip> Clip;
    bool IsLooped = false;
    float Volume = 1;
    /// How fast it plays, and so how high it sounds; backwards below 0.
    float Pitch = 1;
    /// Whenever it is switched on.
    bool PlaysAtOnce = false;
    Link<AudioMixer> Mixer;
    /// Of the mixer's groups the one that it goes through.
    String Group;

    /// The clip from its start.
    void Play();
    /// Another sound once, over whatever plays.
    void PlayOneShot(const Link<AudioClip>& clip);
    /// All of them.
    void Stop();
    bool IsPlaying() const noexcept { return !_sounds.empty(); }

    /// Where the clip is, in seconds.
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
    double _seconds = 0;  // of the clip, also before it plays
};

}
