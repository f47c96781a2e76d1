#pragma once

#include <map>

#include "engine/animation/AnimationCurve.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/PointerEvent.h"
#include "engine/widgets/Button.h"
#include "view/fx/Tweens.h"
#include "view/shell/SingletonBehavior.h"

namespace vantrel {

/// The mixer through which all sounds go.
class SoundMixerController : public SingletonBehavior<SoundMixerController> {
    VANTREL_OBJECT(SoundMixerController)
    /// Silence.
    static constexpr float MinVolume = -80;
    Link<AudioMixer> SoundMixer;

    /// Fades a value of the mixer, from where it is. Without a curve by that of its last fade.
    void TweenParam(const String& parameter, float value, float seconds, const Ref<AnimationCurve>& curve = nullptr);
    /// Fades of its value go as this one is set up.
    void AddTweener(const Link<TweenMixer>& tween);

private:
    std::map<String, Link<TweenMixer>> _tweens;  // by value
};

class TweenMixerPreset : public Component {
    VANTREL_OBJECT(TweenMixerPreset)
    Link<vantrel::TweenMixer> TweenMixer;

protected:
    void WhenStarted() override;
};

/// A sound, and what plays it: of a group of the mixer. One in a template can be played too.
class SoundAsset : public Component {
    VANTREL_OBJECT(SoundAsset)
    Link<AudioClip> Clip;
    /// That of its own node if absent.
    Link<AudioSource> Source;
    String AudioGroupName;

    void Play();
    /// Over whatever it plays.
    void PlayOneShot();
    void Stop();
    /// The source that really plays. Absent when there is none.
    Link<AudioSource> Player();

private:
    Link<AudioSource> _player;
};

/// When a sound is played by itself: never, once it is there, whenever it is enabled, or at its start.
VANTREL_ENUM(SoundMoment, int32_t, ByDemand = 0, AtAwake = 1, AtEnable = 2, AtStart = 4)
/// What the player does for it.
VANTREL_ENUM(SoundTrigger, int32_t, Click = 0, Nothing = 1, Press = 3, Release = 4)

/// Plays one of its sounds when its node is touched, or at some moment.
///
///     UUIPlaySound: {SoundAssets: [!template Sounds/Click:SoundAsset]}
class UUIPlayRandomSound : public Implements<Component, ITakesPointerDown, ITakesPointerUp, ITakesPointerClick> {
    VANTREL_OBJECT(UUIPlayRandomSound)
    List<Link<SoundAsset>> SoundAssets;
    SoundTrigger Trigger = SoundTrigger::Click;
    SoundMoment PlayOn = SoundMoment::ByDemand;
    /// Stops the last one first.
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
    void PlayAt(SoundTrigger trigger) {
        if (trigger == Trigger) Play();
    }
    void PlayAt(SoundMoment moment) {
        if (moment == PlayOn) Play();
    }

    Link<SoundAsset> _current;
};

/// The same with one sound.
class PlaySound : public UUIPlayRandomSound {
    VANTREL_OBJECT(PlaySound)
    Link<SoundAsset> Asset() const { return SoundAssets && SoundAssets.Count() > 0 ? SoundAssets[0] : nullptr; }
};
class UUIPlaySound : public PlaySound {
    VANTREL_OBJECT(UUIPlaySound)
};

/// The sound of all buttons that have none of their own.
class ButtonSound : public SingletonBehavior<ButtonSound> {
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

/// Plays a sound from time to time.
class AudioPlayRandomiser : public Component {
    VANTREL_OBJECT(AudioPlayRandomiser)
    Link<SoundAsset> Asset;
    // Seconds.
    int32_t PlayDelayMin = 0;
    int32_t PlayDelayMax = 0;
    bool Loop = false;

protected:
    void WhenEnabled() override;

private:
    Routine PlayLater();
};

/// Plays one track after another.
class MusicPlayer : public Component {
    VANTREL_OBJECT(MusicPlayer)
    List<Link<SoundAsset>> Playlist;
    SoundMoment PlayOn = SoundMoment::AtEnable;
    /// The first track begins somewhere: at one of these seconds, if there are any.
    bool RandomFirstStartTime = false;
    List<int32_t> RandomStartPoints;
    /// Goes on where it was stopped.
    bool RememberMuteTime = false;

    int32_t Track() const noexcept { return _track; }
    void Play() { TryPlayTrack(_track); }
    void PlayNext() { TryPlayTrack(_track + 1); }
    void PlayPrev() { TryPlayTrack(_track - 1); }
    /// -1 is the last one, and the first follows it.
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

/// Turns a group down the more of its sounds play.
class SoundGroupController : public Component {
    VANTREL_OBJECT(SoundGroupController)
    String GroupName;
    Ref<AnimationCurve> Curve = AnimationCurve::Linear();

    static void Count(const String& group, int32_t change);

protected:
    void WhenStarted() override;
    void WhenDestroyed() override;

private:
    void Apply() const;
    int32_t _count = 0;
};
class GroupSound : public Component {
    VANTREL_OBJECT(GroupSound)
    String GroupName;

protected:
    void WhenEnabled() override { SoundGroupController::Count(GroupName, 1); }
    void WhenDisabled() override { SoundGroupController::Count(GroupName, -1); }
};

/// Fades from the sounds of fair weather to those of rain, and back.
class RainSoundController : public SingletonBehavior<RainSoundController> {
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

/// An engine that is louder and higher the faster its node moves.
class VehicleSoundControl : public Component {
    VANTREL_OBJECT(VehicleSoundControl)
    Link<AudioSource> AudioSrc;
    bool AdjustVolume = true;
    float MaxVolume = 1, MinVolume = 0, IncreaseVolumeSpeed = 0.05f, DecreaseVolumeSpeed = 0.01f;
    bool AdjustPitch = true;
    float MaxPitch = 2, MinPitch = -1, IncreasePitchSpeed = 0.05f, DecreasePitchSpeed = 0.01f;
    /// In a physics step: at this speed it is at its height.
    float MaxDistance = 1;

protected:
    void WhenCreated() override;
    void EachPhysicsStep() override;

private:
    Vector3 _position;
};

}
