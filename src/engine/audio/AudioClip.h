#pragma once

#include <vector>

#include "engine/EngineAsset.h"

namespace vantrel {

/// A recording as the device plays it: 44,100 times in a second a value for the left side and one for the right.
class AudioSamples final : public Object {
public:
    static constexpr int32_t Rate = 44'100;

    explicit AudioSamples(std::vector<float> values) : Values(std::move(values)) {}

    const std::vector<float> Values;
};

/// A sound: a ".wav" file, or a silence that a text tells, `AudioClip: {Seconds: 3}`.
class AudioClip final : public EngineAsset {
    VANTREL_OBJECT(AudioClip)
public:
    AudioClip() = default;
    explicit AudioClip(const Ref<const AudioSamples>& samples);

    float Length() const noexcept { return _seconds; }
    /// Absent for a silence.
    const Ref<const AudioSamples>& Samples() const noexcept { return _samples; }

private:
    void Free() override { _samples = nullptr; }

    float _seconds = 0;
    Ref<const AudioSamples> _samples;
};

}
