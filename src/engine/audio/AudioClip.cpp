#include "engine/audio/AudioClip.h"

#include <SDL.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/resources/AssetKind.h"

namespace vantrel {

VANTREL_TYPE(AudioClip, EngineAsset, FIELD(_seconds, "Seconds"))

AudioClip::AudioClip(const Ref<const AudioSamples>& samples)
    : _seconds(static_cast<float>(samples->Count()) / AudioSamples::Rate), _samples(samples) {}

/// Returns false if a part of a WAV file is incomplete. Each part begins with its length. In a damaged file, this
/// length can be some gigabytes, and SDL would allocate so much memory. So check the lengths before SDL reads the file.
static bool IsWhole(std::string_view data) {
    // A file begins with "RIFF", its length and "WAVE". Each part begins with its name and its length.
    constexpr size_t HeadSize = 12, PartHeadSize = 8;
    for (size_t at = HeadSize; at + PartHeadSize <= data.size();) {
        uint32_t length;
        std::memcpy(&length, &data[at + 4], sizeof length);
        at += PartHeadSize;
        if (length > data.size() - at) return false;
        // Parts begin at even positions, so an unused byte follows a part with an odd length.
        at += length + length % 2;
    }
    return true;
}

constexpr int MinRate = 4'000, MaxRate = 192'000;

/// Reads a WAV file and converts it to `AudioSamples::Rate` values per second.
static Ref<EngineAsset> ReadWave(const AssetFile& file) {
    const auto data = file.Read();
    if (!IsWhole(data)) throw FormatException("A part of the sound is missing");
    SDL_AudioSpec format{};
    Uint8* bytes = nullptr;
    Uint32 size = 0;
    auto* stream = SDL_RWFromConstMem(data.data(), static_cast<int>(data.size()));
    // The argument 1 lets SDL close the stream.
    if (!stream || !SDL_LoadWAV_RW(stream, 1, &format, &bytes, &size)) throw FormatException(SDL_GetError());
    const std::unique_ptr<Uint8, void (*)(Uint8*)> freeing(bytes, &SDL_FreeWAV);
    if (format.freq < MinRate || format.freq > MaxRate)
        throw FormatException(Format("{0} values a second are no sound", format.freq));
    const bool isStereo = format.channels > 1;
    SDL_AudioCVT conversion;
    if (SDL_BuildAudioCVT(&conversion, format.format, format.channels, format.freq, AUDIO_S16SYS, isStereo ? 2 : 1,
                          AudioSamples::Rate) < 0)
        throw FormatException(SDL_GetError());
    // SDL converts the data in place, so the buffer needs space for the larger of the two formats. `len_mult` is the
    // factor by which the buffer must be larger than the original data.
    std::vector<Uint8> converted(size_t{size} * static_cast<size_t>(std::max(conversion.len_mult, 1)));
    std::copy_n(bytes, size, converted.begin());
    conversion.buf = converted.data();
    conversion.len = conversion.len_cvt = static_cast<int>(size);
    if (conversion.needed && SDL_ConvertAudio(&conversion)) throw FormatException(SDL_GetError());
    std::vector<int16_t> values(static_cast<size_t>(conversion.len_cvt) / sizeof(int16_t));
    std::memcpy(values.data(), converted.data(), values.size() * sizeof(int16_t));
    return New<AudioClip>(New<AudioSamples>(std::move(values), isStereo));
}

VANTREL_ASSET_KIND(AudioClip, "wav", &ReadWave)

}
