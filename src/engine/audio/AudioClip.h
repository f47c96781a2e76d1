#pragma once

#include <vector>

#include "engine/EngineAsset.h"

namespace vantrel {

/// A recording. It consists of 44,100 pairs of values per second, for the left and the right side.
class AudioSamples final : public Object {
public:
    static constexpr int32_t Rate = 44'100;

    explicit AudioSamples(std::vector<float> values) : Values(std::move(values)) {}

    const std::vector<float> Values;
};

/// A sound. It is a ".wav" file, or a pause that is defined by text: `AudioClip: {Seconds: 3}`.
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
