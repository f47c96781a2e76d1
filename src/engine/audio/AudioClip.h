#pragma once

#include <vector>

#include "engine/EngineAsset.h"

namespace vantrel {

/// A recording with 44,100 values per second. In stereo, `Values` contains a value for the left side, then one for the
/// right side, and so on.
class AudioSamples final : public Object {
public:
    static constexpr int32_t Rate = 44'100;

    AudioSamples(std::vector<int16_t> values, bool isStereo) : Values(std::move(values)), IsStereo(isStereo) {}

    int64_t Count() const noexcept { return static_cast<int64_t>(Values.size()) / (IsStereo ? 2 : 1); }
    /// Returns a value from -1 to 1. `side` is 0 for the left side and 1 for the right one.
    float At(int64_t index, int side) const noexcept {
        return static_cast<float>(Values[static_cast<size_t>(IsStereo ? index * 2 + side : index)]) / 32'768;
    }

    const std::vector<int16_t> Values;
    const bool IsStereo;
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
