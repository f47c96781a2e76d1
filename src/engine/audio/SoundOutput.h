#pragma once

#include <vector>

#include "engine/audio/AudioClip.h"

namespace vantrel {

/// A sound that is playing in this frame.
struct PlayingSound {
    int64_t Id;  // a sound keeps its id while it is playing
    Ref<const AudioSamples> Samples;
    double Seconds;  // the position in the recording
    float Speed;
    float Gain;
    bool IsLooped;
};

/// Makes the sounds of the game audible. Without an output, the player hears nothing, but the sounds still advance and
/// end.
class ISoundOutput : public Interface {
public:
    /// Called in each frame with all sounds that are playing.
    virtual void Play(const std::vector<PlayingSound>& sounds) = 0;
};

class SoundOutput {
public:
    /// Returns the output that is in use, or null if there is none.
    static const Ref<ISoundOutput>& Current() noexcept;
    static void Use(const Ref<ISoundOutput>& output);
    /// Uses the speakers of the device. If there are none, logs a warning.
    static void OpenDevice();
};

}
