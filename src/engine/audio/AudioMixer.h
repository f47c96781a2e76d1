#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/List.h"
#include "engine/EngineAsset.h"

namespace vantrel {

/// Sources that are turned up and down together.
class AudioMixerGroup final : public Object {
    VANTREL_OBJECT(AudioMixerGroup)
    String Name;
    String Parent;  // another group, which turns this one up and down too
    String Volume;  // the mixer's value that has its volume; absent: as loud as its sources
};

/// What sources go through (`AudioSource::Mixer`). "Sounds/Mixer.yaml":
///
///     AudioMixer:
///       Groups: [{Name: Music, Volume: MusicVolume}]
///       Values: {MusicVolume: -6}
class AudioMixer final : public EngineAsset {
    VANTREL_OBJECT(AudioMixer)
    List<Ref<AudioMixerGroup>> Groups = List<Ref<AudioMixerGroup>>::New();
    /// Volumes are in decibels: 0 leaves a group as loud as its sources, -80 is silence.
    Dictionary<String, float> Values = Dictionary<String, float>::New();

    /// Those with this in their name.
    List<Ref<AudioMixerGroup>> FindGroups(const String& name) const;
    /// Absent when it has no such value.
    std::optional<float> GetFloat(const String& name) const;
    /// False when it has no such value.
    bool SetFloat(const String& name, float value);
    /// By how much the sources of a group are multiplied.
    float Gain(const String& group) const;
};

}
