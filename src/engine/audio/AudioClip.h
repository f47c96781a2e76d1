#pragma once

#include <vector>

#include "engine/EngineAsset.h"

namespace vantrel {

/// A recording in stereo. `Values` contains a value for the left side, then one for the right side, and so on. There
/// are 44,100 such pairs per second.
class AudioSamples final : public Object {
public:
    static constexpr int32_t Rate = 44'100;

    explicit AudioSamples(std::vector<float> values) : Values(std::move(values)) {}

    const std::vector<float> Values;
};

/// A sound from a ".wav" file. A clip can also be a silent pause without a recording. It is then defined by its length,
/// for example `AudioClip: {Seconds: 3}`.
class AudioClip final : public EngineAsset {
    VANTREL_OBJECT(AudioClip)
public:
    AudioClip() = default;
    explicit AudioClip(const Ref<const AudioSamples>& samples);

    float Length() const noexcept { return _seconds; }
    /// Returns null if the clip is a pause.
    const Ref<const AudioSamples>& Samples() const noexcept { return _samples; }

private:
    void Free() override { _samples = nullptr; }

    float _seconds = 0;
    Ref<const AudioSamples> _samples;
};

}
