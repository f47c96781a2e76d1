#pragma once

#include <map>

#include "view/shell/SingletonBehavior.h"

namespace vantrel {

enum class FormType : int32_t;

/// What the player looks at.
VANTREL_ENUM(Place, int32_t, None = 0, LoadingScene = 1, Sector = 2, Map = 3)

/// A value of the mixer that belongs to a place.
class PlaceConnection : public Object {
    VANTREL_OBJECT(PlaceConnection)
    Place State = Place::None;
    String VolumeParamName;
};

/// Turns the groups of the mixer up and down: by the player's options, by the place, and while screens are open.
class VantrelSoundMixerManager : public SingletonBehavior<VantrelSoundMixerManager> {
    VANTREL_OBJECT(VantrelSoundMixerManager)
    float TransitionTime = 1;
    String MusicVolumeParam = "MusicVolume";
    String SoundVolumeParam = "SoundVolume";
    String EnvVolumeParam = "EnvVolume";
    /// Of the surroundings while a screen is open.
    float EnvMidVolume = -20;
    List<Ref<PlaceConnection>> MusicPlaceGroups;
    List<Ref<PlaceConnection>> EnvironmentPlaceGroups;
    /// Screens that silence the surroundings.
    List<FormType> ForceSoundDisableForms;

    static bool SoundEnabled();
    static bool MusicEnabled();

protected:
    void EachFrame() override;

private:
    static Place GetPlace();
    bool IsForceDisabled() const;
    void Fade(const String& parameter, float value);
    void FadePlaces(const List<Ref<PlaceConnection>>& places, Place place, bool enabled);
    float DefaultOf(const String& parameter);

    std::map<String, float> _defaults;  // as the mixer has them at first
    std::map<String, float> _wanted;    // so that each change fades once
};

}
