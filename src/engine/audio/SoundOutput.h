#pragma once

#include <vector>

#include "engine/audio/AudioClip.h"

namespace vantrel {

/// A recording that is to be heard in this frame.
struct PlayingSound {
    int64_t Id;  // the same from frame to frame
    Ref<const AudioSamples> Samples;
    double Seconds;  // where it is
    float Speed;
    float Gain;
    bool IsLooped;
};

/// What makes sounds audible. It follows the sources, whose time goes on without it just the same.
class ISoundOutput : public Interface {
public:
    /// All that plays, in each frame.
    virtual void Play(const std::vector<PlayingSound>& sounds) = 0;
};

class SoundOutput {
public:
    /// Absent for none.
    static const Ref<ISoundOutput>& Current() noexcept;
    static void Use(const Ref<ISoundOutput>& output);
    /// The device's loudspeaker; logs it when there is none.
    static void OpenDevice();
};

}
