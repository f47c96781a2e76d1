#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/audio/AudioSource.h"
#include "view/fx/Sounds.h"

namespace vantrel {

class TweenMixerPreset : public Component {
    VANTREL_OBJECT(TweenMixerPreset)
    Link<vantrel::TweenMixer> TweenMixer;

protected:
    void WhenStarted() override;
};

/// Plays a sound after random pauses.
class AudioPlayRandomiser : public Component {
    VANTREL_OBJECT(AudioPlayRandomiser)
    Link<SoundAsset> Asset;
    // The shortest and the longest pause before the sound, in seconds.
    int32_t PlayDelayMin = 0;
    int32_t PlayDelayMax = 0;
    bool Loop = false;

protected:
    void WhenEnabled() override;

private:
    Routine PlayLater();
};

/// Makes a group of sounds quieter when many of them play at the same time.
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

/// Makes the sound of an engine louder and higher when its node moves faster.
class VehicleSoundControl : public Component {
    VANTREL_OBJECT(VehicleSoundControl)
    Link<AudioSource> AudioSrc;
    bool AdjustVolume = true;
    float MaxVolume = 1, MinVolume = 0, IncreaseVolumeSpeed = 0.05f, DecreaseVolumeSpeed = 0.01f;
    bool AdjustPitch = true;
    float MaxPitch = 2, MinPitch = -1, IncreasePitchSpeed = 0.05f, DecreasePitchSpeed = 0.01f;
    /// The speed at which volume and pitch are highest, in units per physics step.
    float MaxDistance = 1;

protected:
    void WhenCreated() override;
    void EachPhysicsStep() override;

private:
    Vector3 _position;
};

}
