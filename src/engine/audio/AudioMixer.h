#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/List.h"
#include "engine/EngineAsset.h"

namespace vantrel {

/// A group of sounds with a common volume.
class AudioMixerGroup final : public Object {
    VANTREL_OBJECT(AudioMixerGroup)
    String Name;
    String Parent;  // The name of another group. Its volume also applies to this group.
    String Volume;  // the name of the value that contains the volume; null if the group doesn't change the volume
};

/// Controls the volume of sounds, see `AudioSource::Mixer`. This is "Sounds/Mixer.yaml":
///
///     AudioMixer:
///       Groups: [{Name: Music, Volume: MusicVolume}]
///       Values: {MusicVolume: -6}
class AudioMixer final : public EngineAsset {
    VANTREL_OBJECT(AudioMixer)
    List<Ref<AudioMixerGroup>> Groups = List<Ref<AudioMixerGroup>>::New();
    /// Volumes in decibels. 0 doesn't change the sounds and -80 is silence.
    Dictionary<String, float> Values = Dictionary<String, float>::New();

    /// Returns the groups whose names contain this text.
    List<Ref<AudioMixerGroup>> FindGroups(const String& name) const;
    /// Returns one of the `Values`. Returns null if the name is unknown.
    std::optional<float> GetFloat(const String& name) const;
    /// Changes one of the `Values`. Returns false if the name is unknown.
    bool SetFloat(const String& name, float value);
    /// Returns the factor by which the values of the group's sounds are multiplied. 1 doesn't change them, and 0 is
    /// silence. The volumes of the groups above are included.
    float Gain(const String& group) const;
};

}
