#include "screens/scene/SoundMixerManager.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "screens/scene/MainSceneManager.h"
#include "services/settings/SettingsManager.h"
#include "view/fx/Sounds.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(PlaceConnection, Object, FIELD(State), FIELD(VolumeParamName))
VANTREL_TYPE(VantrelSoundMixerManager, Component,
    FIELD(TransitionTime), FIELD(MusicVolumeParam), FIELD(SoundVolumeParam), FIELD(EnvVolumeParam), FIELD(EnvMidVolume),
    FIELD(MusicPlaceGroups), FIELD(EnvironmentPlaceGroups), FIELD(ForceSoundDisableForms))

// While the game is loading, the player's options aren't known yet. So the device remembers the last known options.

bool VantrelSoundMixerManager::SoundEnabled() {
    const auto scene = MainSceneManager::Scene();
    return scene ? scene->IsSoundEnabled : AppModel::Settings().SoundEnabledLocal() != SettingState::Disabled;
}
bool VantrelSoundMixerManager::MusicEnabled() {
    const auto scene = MainSceneManager::Scene();
    return scene ? scene->IsMusicEnabled : AppModel::Settings().MusicEnabledLocal() != SettingState::Disabled;
}

Place VantrelSoundMixerManager::GetPlace() {
    const auto scene = MainSceneManager::Scene();
    if (!scene) return Place::LoadingScene;
    return scene->SectorActive() ? Place::Sector : Place::Map;
}

/// Returns true if a screen is open that mutes the background sounds.
bool VantrelSoundMixerManager::IsMutedByScreen() const {
    const auto chain = ForceSoundDisableForms ? AppViewModel::Forms()->CurrentChain() : nullptr;
    return chain && chain.Any([this](const Link<IFormState>& form) {
        return form && ForceSoundDisableForms.Contains(form->Type());
    });
}

float VantrelSoundMixerManager::DefaultOf(const String& parameter) {
    const auto known = _defaults.find(parameter);
    if (known != _defaults.end()) return known->second;
    return _defaults[parameter] = SoundMixerController::Instance()->SoundMixer->GetFloat(parameter).value_or(0);
}

/// Fades a volume of the sound mixer to a new value. Does nothing if it already has this value or is fading to it.
void VantrelSoundMixerManager::Fade(const String& parameter, float value) {
    if (String::IsNullOrEmpty(parameter)) return;
    DefaultOf(parameter);  // the first call stores the original volume, so it must come before the first change
    const auto [wanted, isNew] = _wanted.try_emplace(parameter, value);
    if (!isNew && wanted->second == value) return;
    wanted->second = value;
    // Set the first volume without fading. Otherwise, sounds that the player has turned off could be heard for a
    // moment.
    SoundMixerController::Instance()->TweenParam(parameter, value, isNew ? 0 : TransitionTime);
}

/// Fades in the sounds of the place that the player sees, and fades out those of other places. Does nothing if
/// `enabled` is false, because these sounds are turned off in the player's options.
void VantrelSoundMixerManager::FadePlaces(const List<Ref<PlaceConnection>>& places, Place place, bool enabled) {
    if (!places || !enabled) return;
    const auto here = places.FirstOrDefault([=](const Ref<PlaceConnection>& each) { return each->State == place; });
    // Two places can share a volume. Don't fade out the volume that the visible place needs.
    for (const auto& each : places)
        if (!here || each->VolumeParamName != here->VolumeParamName)
            Fade(each->VolumeParamName, SoundMixerController::MinVolume);
    if (here) Fade(here->VolumeParamName, DefaultOf(here->VolumeParamName));
}

/// Sets all volumes in each frame. This is simpler than reacting to each change of options, places and screens. `Fade`
/// does nothing if a volume stays the same.
void VantrelSoundMixerManager::EachFrame() {
    const auto controller = SoundMixerController::Instance();
    if (!controller || !controller->SoundMixer || !AppViewModel::AppView()) return;
    constexpr float Silence = SoundMixerController::MinVolume;
    const bool sounds = SoundEnabled(), music = MusicEnabled();
    Fade(SoundVolumeParam, sounds ? DefaultOf(SoundVolumeParam) : Silence);
    Fade(MusicVolumeParam, music ? DefaultOf(MusicVolumeParam) : Silence);
    if (IsMutedByScreen())
        Fade(EnvVolumeParam, Silence);
    else if (AppViewModel::Forms()->CurrentForm())
        Fade(EnvVolumeParam, EnvMidVolume);  // the background sounds are quieter behind a screen
    else
        Fade(EnvVolumeParam, DefaultOf(EnvVolumeParam));
    FadePlaces(EnvironmentPlaceGroups, GetPlace(), sounds);
    FadePlaces(MusicPlaceGroups, GetPlace(), music);
}

}
