#pragma once

#include <map>

#include "view/shell/SingletonBehaviour.h"

namespace vantrel {

enum class FormType : int32_t;

/// The part of the game that the player is looking at.
VANTREL_ENUM(Place, int32_t, None = 0, LoadingScene = 1, Sector = 2, Map = 3)

/// The volume of the sounds or the music for one part of the game. `VolumeParamName` is the name of this volume in the
/// sound mixer.
class PlaceConnection : public Object {
    VANTREL_OBJECT(PlaceConnection)
    Place State = Place::None;
    String VolumeParamName;
};

/// Sets the volumes of the sound groups. They depend on the player's options, on the part of the game, and on the open
/// screens.
class VantrelSoundMixerManager : public SingletonBehaviour<VantrelSoundMixerManager> {
    VANTREL_OBJECT(VantrelSoundMixerManager)
    float TransitionTime = 1;
    String MusicVolumeParam = "MusicVolume";
    String SoundVolumeParam = "SoundVolume";
    String EnvVolumeParam = "EnvVolume";
    /// The volume of the background sounds while a screen is open, in decibels.
    float EnvMidVolume = -20;
    /// The volumes of the music and of the background sounds, separately for the base and for the map.
    List<Ref<PlaceConnection>> MusicPlaceGroups;
    List<Ref<PlaceConnection>> EnvironmentPlaceGroups;
    /// Screens that mute the background sounds.
    List<FormType> ForceSoundDisableForms;

    static bool SoundEnabled();
    static bool MusicEnabled();

protected:
    void EachFrame() override;

private:
    static Place GetPlace();
    bool IsMutedByScreen() const;
    void Fade(const String& parameter, float value);
    void FadePlaces(const List<Ref<PlaceConnection>>& places, Place place, bool enabled);
    float DefaultOf(const String& parameter);

    std::map<String, float> _defaults;  // the original values of the mixer
    std::map<String, float> _wanted;    // target values, so that each change fades only once
};

}
