#include "view/fx/Sounds.h"

#include "base/Register.h"
#include "engine/nodes/Waits.h"
#include "system/Random.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("Sounds");

VANTREL_TYPE(SoundMixerController, Component, FIELD(SoundMixer))
VANTREL_TYPE(SoundAsset, Component,
    FIELD(Clip), FIELD(Source), FIELD(AudioGroupName), METHOD(Play), METHOD(PlayOneShot), METHOD(Stop))
VANTREL_TYPE(UUIPlayRandomSound, Component,
    FIELD(SoundAssets), FIELD(Trigger), FIELD(PlayOn), FIELD(DisableOverlay), METHOD(Play), METHOD(Stop))
VANTREL_TYPE(PlaySound, UUIPlayRandomSound)
VANTREL_TYPE(UUIPlaySound, PlaySound)
VANTREL_TYPE(ButtonSound, Component, FIELD(Sound))
VANTREL_TYPE(MusicPlayer, Component,
    FIELD(Playlist), FIELD(PlayOn), FIELD(RandomFirstStartTime), FIELD(RandomStartPoints), FIELD(RememberMuteTime),
    METHOD(TryPlayTrack), METHOD(PlayNext), METHOD(PlayPrev), METHOD(Stop))
VANTREL_TYPE(RainSoundController, Component,
    FIELD(RainVolumeParam), FIELD(AmbientVolumeParam), FIELD(TransitionTime), FIELD(RainFadeInCurve),
    FIELD(RainFadeOutCurve), FIELD(AmbientFadeInCurve), FIELD(AmbientFadeOutCurve))

void SoundMixerController::TweenParam(const String& parameter, float value, float seconds,
                                      const Ref<AnimationCurve>& curve) {
    auto& tween = _tweens[parameter];
    if (!tween) tween = Node()->Add<TweenMixer>();
    if (curve) tween->Curve = curve;
    tween->Run(parameter, SoundMixer, value, seconds);
}
void SoundMixerController::AddTweener(const Link<TweenMixer>& tween) {
    auto& known = _tweens[tween->ExposedParameter];
    if (known) return Log.ErrorFormat("There is a tweener for {0} already", tween->ExposedParameter);
    known = tween;
}

/// The first call finds the component that plays the sound. If the sound has an `AudioGroupName`, it is played through
/// the mixer, where each group has its own volume.
Link<AudioSource> SoundAsset::Player() {
    const auto controller = SoundMixerController::Instance();
    if (!_player) {
        _player = Source ? Source : Node()->Get<AudioSource>();
        // A template isn't part of a scene, so it can't play sounds. Use a copy of it.
        if (Node()->IsTemplate() && _player)
            _player = Node()->Clone(controller ? controller->Node() : nullptr)->Get<AudioSource>();
    }
    if (!_player) return nullptr;
    if (!_player->Clip) _player->Clip = Clip;
    if (controller && !String::IsNullOrEmpty(AudioGroupName)) {
        _player->Mixer = controller->SoundMixer;
        _player->Group = AudioGroupName;
    }
    return _player;
}
void SoundAsset::Play() {
    if (const auto player = Player()) player->Play();
}
void SoundAsset::PlayOneShot() {
    if (const auto player = Player()) player->PlayOneShot(Clip);
}
void SoundAsset::Stop() {
    if (_player) _player->Stop();
}

void UUIPlayRandomSound::Play() {
    if (!SoundAssets || SoundAssets.Count() == 0) return;
    if (DisableOverlay) Stop();
    _current = SoundAssets[System::Random().Next(SoundAssets.Count())];
    if (_current) _current->PlayOneShot();
}
void UUIPlayRandomSound::Stop() {
    if (_current) _current->Stop();
}

void MusicPlayer::Stop() {
    if (_playing) StopRoutine(std::exchange(_playing, Routine()));
    if (!_source) return;
    // Store the position, so that `StartOf` can continue from it.
    _savedTime = _source->Seconds();
    _source->Stop();
}
void MusicPlayer::TryPlayTrack(int32_t track) {
    if (_playing) StopRoutine(std::exchange(_playing, Routine()));
    if (IsActive()) StartRoutine(Routine(_playing = PlayFrom(track)));
}

/// Returns the position at which a clip starts, in seconds. This is 0, with two exceptions. If `RandomFirstStartTime`
/// is true, the first clip starts at a random position. If `RememberMuteTime` is true, the first clip after a call of
/// `Stop` continues where the music was stopped.
float MusicPlayer::StartOf(const AudioClip& clip) {
    // Each exception applies to only one clip, so reset `RandomFirstStartTime` or `_savedTime` when it is used.
    const bool startsAtRandom = std::exchange(RandomFirstStartTime, false);
    if (!startsAtRandom) return RememberMuteTime ? std::exchange(_savedTime, 0.0f) : 0;
    if (!RandomStartPoints || RandomStartPoints.Count() == 0)
        return static_cast<float>(System::Random().NextDouble()) * clip.Length();
    const auto start = static_cast<float>(RandomStartPoints[System::Random().Next(RandomStartPoints.Count())]);
    // A position beyond the end of the clip is ignored.
    return start < clip.Length() ? start : 0;
}

/// Plays the playlist endlessly, starting with this track. If there is only one track, it is repeated.
Routine MusicPlayer::PlayFrom(int32_t track) {
    if (_source) _source->Stop();
    const int32_t count = Playlist ? Playlist.Count() : 0;
    for (_track = track; count > 0; ++_track) {
        // `PlayPrev` passes -1 if the first track was playing. Then play the last one.
        if (_track < 0) _track = std::max(_track + count, 0);
        if (_track >= count) _track = 0;
        _source = Playlist[_track] ? Playlist[_track]->Player() : nullptr;
        if (!_source || !_source->Clip) co_return Log.ErrorFormat("Broken sound asset: {0}", *this);
        const float start = StartOf(*_source->Clip);
        _source->IsLooped = count == 1;
        _source->Play();
        _source->SetSeconds(start);
        // If there is only one track, `IsLooped` makes the source repeat it, so there is nothing more to do.
        if (count == 1) co_return;
        co_yield New<WaitUntil>([this] { return !_source || !_source->IsPlaying(); });
    }
}

void RainSoundController::WhenStarted() {
    const auto controller = SoundMixerController::Instance();
    if (!controller || !controller->SoundMixer) return Log.Error("SoundMixerController is null");
    _rainVolume = controller->SoundMixer->GetFloat(RainVolumeParam).value_or(0);
    _ambientVolume = controller->SoundMixer->GetFloat(AmbientVolumeParam).value_or(0);
    controller->SoundMixer->SetFloat(RainVolumeParam, SoundMixerController::MinVolume);
}
/// If it starts to rain, fades the sound of the rain in and the usual sounds of the surroundings out. If the rain
/// stops, does the opposite.
void RainSoundController::RainStateChange(bool rains) {
    const auto controller = SoundMixerController::Instance();
    if (!controller) return;
    constexpr float Silence = SoundMixerController::MinVolume;
    controller->TweenParam(RainVolumeParam, rains ? _rainVolume : Silence, TransitionTime,
                           rains ? RainFadeInCurve : RainFadeOutCurve);
    controller->TweenParam(AmbientVolumeParam, rains ? Silence : _ambientVolume, TransitionTime,
                           rains ? AmbientFadeOutCurve : AmbientFadeInCurve);
}

}
