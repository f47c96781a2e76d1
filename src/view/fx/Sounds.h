#pragma once

#include <map>

#include "engine/animation/AnimationCurve.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/PointerEvent.h"
#include "engine/widgets/Button.h"
#include "view/fx/Tweens.h"
#include "view/shell/SingletonBehaviour.h"

namespace vantrel {

/// The mixer for all sounds.
class SoundMixerController : public SingletonBehaviour<SoundMixerController> {
    VANTREL_OBJECT(SoundMixerController)
    /// The volume at which nothing can be heard, in decibels.
    static constexpr float MinVolume = -80;
    Link<AudioMixer> SoundMixer;

    /// Changes a parameter of the mixer smoothly, starting from its current value. If `curve` is null, uses the curve
    /// of the last change of this parameter.
    void TweenParam(const String& parameter, float value, float seconds, const Ref<AnimationCurve>& curve = nullptr);
    /// Registers a tween that a template contains. From then on, `TweenParam` uses this tween, with its curve, to
    /// change the parameter that the tween names.
    void AddTweener(const Link<TweenMixer>& tween);

private:
    std::map<String, Link<TweenMixer>> _tweens;  // by parameter name
};

/// A sound and its settings. If the sound is part of a template, a copy of the template plays it.
class SoundAsset : public Component {
    VANTREL_OBJECT(SoundAsset)
    Link<AudioClip> Clip;
    /// The component that plays the sound. If null, it is the `AudioSource` of its own node.
    Link<AudioSource> Source;
    String AudioGroupName;

    void Play();
    /// Plays the sound in addition to those that are already playing.
    void PlayOneShot();
    void Stop();
    /// Returns the source that plays the sound. Returns null if there is none.
    Link<AudioSource> Player();

private:
    Link<AudioSource> _player;
};

/// The moment when a sound starts automatically. `ByDemand`: never. `AtAwake`: when its component is created.
/// `AtEnable`: each time the component becomes active. `AtStart`: only when the component becomes active for the first
/// time.
VANTREL_ENUM(SoundMoment, int32_t, ByDemand = 0, AtAwake = 1, AtEnable = 2, AtStart = 4)
/// The player's action that starts a sound.
VANTREL_ENUM(SoundTrigger, int32_t, Click = 0, Nothing = 1, Press = 3, Release = 4)

/// Plays one of several sounds when its node is touched or at a certain moment.
///
///     UUIPlaySound: {SoundAssets: [!template Sounds/Click:SoundAsset]}
class UUIPlayRandomSound : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp, IHandlesPointerClick> {
    VANTREL_OBJECT(UUIPlayRandomSound)
    List<Link<SoundAsset>> SoundAssets;
    SoundTrigger Trigger = SoundTrigger::Click;
    SoundMoment PlayOn = SoundMoment::ByDemand;
    /// If true, stops the previous sound first.
    bool DisableOverlay = false;

    void Play();
    void Stop();

    void OnPointerDown(PointerEvent&) override { PlayAt(SoundTrigger::Press); }
    void OnPointerUp(PointerEvent&) override { PlayAt(SoundTrigger::Release); }
    void OnPointerClick(PointerEvent& event) override {
        if (!event.dragging) PlayAt(SoundTrigger::Click);
    }

protected:
    void WhenCreated() override { PlayAt(SoundMoment::AtAwake); }
    void WhenEnabled() override { PlayAt(SoundMoment::AtEnable); }
    void WhenStarted() override { PlayAt(SoundMoment::AtStart); }

private:
    // PlayAt() plays a sound if `Trigger` is this action or `PlayOn` is this moment.
    void PlayAt(SoundTrigger trigger) {
        if (trigger == Trigger) Play();
    }
    void PlayAt(SoundMoment moment) {
        if (moment == PlayOn) Play();
    }

    Link<SoundAsset> _current;
};

/// Plays one sound when its node is touched or at a certain moment.
class PlaySound : public UUIPlayRandomSound {
    VANTREL_OBJECT(PlaySound)
    Link<SoundAsset> Asset() const { return SoundAssets && SoundAssets.Count() > 0 ? SoundAssets[0] : nullptr; }
};
class UUIPlaySound : public PlaySound {
    VANTREL_OBJECT(UUIPlaySound)
};

/// Plays a sound for all buttons that have no sound of their own.
class ButtonSound : public SingletonBehaviour<ButtonSound> {
    VANTREL_OBJECT(ButtonSound)
    Link<SoundAsset> Sound;

protected:
    void OnAwaking() override { Button::Clicked().Subscribe(_onClicked); }
    void OnDestroying() override { Button::Clicked().Unsubscribe(_onClicked); }

private:
    void OnClicked(const Button& button) {
        if (Sound && !button.Node()->Get<UUIPlayRandomSound>()) Sound->PlayOneShot();
    }
    const Action<const Button&> _onClicked{this, &ButtonSound::OnClicked};
};

/// Plays several tracks one after another.
class MusicPlayer : public Component {
    VANTREL_OBJECT(MusicPlayer)
    List<Link<SoundAsset>> Playlist;
    SoundMoment PlayOn = SoundMoment::AtEnable;
    /// If true, the first track starts at a random position. If `RandomStartPoints` isn't empty, the position is one of
    /// its items, in seconds.
    bool RandomFirstStartTime = false;
    List<int32_t> RandomStartPoints;
    /// If true, the music continues where it was stopped.
    bool RememberMuteTime = false;

    int32_t Track() const noexcept { return _track; }
    void Play() { TryPlayTrack(_track); }
    void PlayNext() { TryPlayTrack(_track + 1); }
    void PlayPrev() { TryPlayTrack(_track - 1); }
    /// Plays the playlist from the track with this index on. -1 is the last track. After the last track, the first one
    /// follows.
    void TryPlayTrack(int32_t track);
    void Stop();

protected:
    void WhenEnabled() override {
        if (PlayOn == SoundMoment::AtEnable) Play();
    }
    void WhenStarted() override {
        if (PlayOn == SoundMoment::AtAwake || PlayOn == SoundMoment::AtStart) Play();
    }
    void WhenDisabled() override { Stop(); }

private:
    Routine PlayFrom(int32_t track);
    float StartOf(const AudioClip& clip);

    int32_t _track = 0;
    Link<AudioSource> _source;
    float _savedTime = 0;
    Routine _playing;
};

/// Fades between the sounds of good weather and rain.
class RainSoundController : public SingletonBehaviour<RainSoundController> {
    VANTREL_OBJECT(RainSoundController)
    String RainVolumeParam = "RainEnvVolume";
    String AmbientVolumeParam = "AmbientEnvVolume";
    float TransitionTime = 1;
    Ref<AnimationCurve> RainFadeInCurve, RainFadeOutCurve, AmbientFadeInCurve, AmbientFadeOutCurve;

    void RainStateChange(bool rains);

protected:
    void WhenStarted() override;

private:
    float _rainVolume = 0;
    float _ambientVolume = 0;
};

}
