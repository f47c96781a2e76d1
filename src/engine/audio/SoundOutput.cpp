#include "engine/audio/SoundOutput.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

#include "core/LogManager.h"
#include "engine/FrameStep.h"
#include "engine/application/EngineApplication.h"

namespace vantrel {

static constinit Logger Log("SoundOutput");

namespace {

/// Plays sounds on the device. The audio device has its own thread, which calls `Mix` each time it needs more data. If
/// the game draws no frame for half a second, for example because it hangs, the loudspeaker becomes silent.
class Loudspeaker final : public Implements<Object, ISoundOutput> {
public:
    ~Loudspeaker() override {
        CloseDevice();
        if (_isReady) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    bool Open() {
        _isReady = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
        return _isReady && OpenDevice();
    }

    void Play(const std::vector<PlayingSound>& sounds) override {
        // A minimised game is silent. Close the device, because it would keep the processor and the sound card awake.
        if (!EngineApplication::IsSeen()) return CloseDevice();
        // Open the device again if the game was minimised, or if the sound server has ended, for example during an
        // update. If the device can't be opened yet, try it again every three seconds.
        const bool canOpen = _openedAt == 0 || SDL_GetTicks64() - _openedAt > 3000;
        if (SDL_GetAudioDeviceStatus(_device) == SDL_AUDIO_STOPPED && canOpen) {
            CloseDevice();
            OpenDevice();
        }
        auto newSounds = sounds;
        SDL_LockAudioDevice(_device);
        for (auto& sound : newSounds) {
            const auto before = std::ranges::find(_sounds, sound.Id, &PlayingSound::Id);
            // The game and `Mix` both advance the position of a sound, and their results differ slightly. So keep the
            // position of `Mix`, or the sound would jump in each frame. But a large difference means that the game has
            // set a new position. Then use the position of the game.
            if (before != _sounds.end() && std::abs(before->Seconds - sound.Seconds) < MaxDrift)
                sound.Seconds = before->Seconds;
        }
        std::swap(_sounds, newSounds);
        // `Mix` counts this number down. If no frame calls Play() for half a second, the number reaches 0, and the
        // sounds become silent.
        _silentIn = AudioSamples::Rate / 2;
        SDL_UnlockAudioDevice(_device);
    }

private:
    static constexpr double MaxDrift = 0.15;

    bool OpenDevice() {
        _openedAt = SDL_GetTicks64();
        SDL_AudioSpec wanted{};
        wanted.freq = AudioSamples::Rate;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 2;
        wanted.samples = 1024;
        wanted.userdata = this;
        wanted.callback = [](void* self, Uint8* to, int size) {
            static_cast<Loudspeaker*>(self)->Mix(reinterpret_cast<float*>(to),
                                                 size / static_cast<int>(sizeof(float)) / 2);
        };
        _device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (_device) SDL_PauseAudioDevice(_device, 0);
        return _device;
    }

    void CloseDevice() {
        if (_device) SDL_CloseAudioDevice(_device);
        _device = 0;
        _openedAt = 0;
        // Make `Mix` silent, because the next device would begin with the old sounds.
        _silentIn = 0;
    }

    /// Called by the audio device on its own thread. Writes the sum of all sounds to `to`: `count` pairs of values, one
    /// for the left and one for the right side.
    void Mix(float* to, int count) {
        std::fill_n(to, count * 2, 0.0f);
        if (_silentIn <= 0) return;
        _silentIn -= count;
        for (auto& sound : _sounds) Add(sound, to, count);
        for (int i = 0; i < count * 2; ++i) to[i] = std::clamp(to[i], -1.0f, 1.0f);
    }

    /// Adds the next `count` pairs of a sound's values to the values in `to`. If the speed isn't 1, a position can lie
    /// between two values of the recording. Then the result also lies between these two values.
    static void Add(PlayingSound& sound, float* to, int count) {
        const auto& samples = *sound.Samples;
        const int64_t length = samples.Count();
        if (length == 0) return;
        double at = sound.Seconds * AudioSamples::Rate;
        for (int i = 0; i < count; ++i, at += sound.Speed) {
            if (sound.IsLooped)
                at -= std::floor(at / static_cast<double>(length)) * static_cast<double>(length);
            else if (at < 0 || at >= static_cast<double>(length))
                break;
            const auto first = std::min(static_cast<int64_t>(at), length - 1);
            auto second = first + 1;
            // At the end, a looped sound continues with its first value.
            if (second == length) second = sound.IsLooped ? 0 : first;
            const auto share = static_cast<float>(at - static_cast<double>(first));
            for (int side = 0; side < 2; ++side) {
                const float from = samples.At(first, side);
                to[i * 2 + side] += sound.Gain * (from + (samples.At(second, side) - from) * share);
            }
        }
        sound.Seconds = at / AudioSamples::Rate;
    }

    bool _isReady = false;
    SDL_AudioDeviceID _device = 0;
    uint64_t _openedAt = 0;  // in milliseconds, like SDL_GetTicks64(); 0 if the device was closed
    std::vector<PlayingSound> _sounds;
    int _silentIn = 0;
};

Ref<ISoundOutput>& CurrentOutput() {
    static auto& output = *new Ref<ISoundOutput>();
    return output;
}

}

const Ref<ISoundOutput>& SoundOutput::Current() noexcept { return CurrentOutput(); }
void SoundOutput::Use(const Ref<ISoundOutput>& output) { CurrentOutput() = output; }

void SoundOutput::OpenDevice() {
    const auto loudspeaker = New<Loudspeaker>();
    if (loudspeaker->Open())
        Use(loudspeaker);
    else
        Log.WarnFormat("There is no sound: {0}", String(SDL_GetError()));
}

VANTREL_FRAME_STEP(Reset, [] { SoundOutput::Use(nullptr); })

}
