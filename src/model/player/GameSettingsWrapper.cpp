/*
 * Reads and changes the player's settings in the game state and passes changes on to the device
 * and the server. The setters for sound, music, animation and radar order go through Change(),
 * which stores a new value, marks the settings as dirty and raises OnChanged. Only then do they
 * write to the device. The request field at the end collects dirty settings for a request.
 * ApplySettings() copies from the device to the state, SaveOptionToLocal() the other way.
 */
#include "model/player/GameSettingsWrapper.h"

#include "base/Clone.h"
#include "base/text/Culture.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "model/commands/RequestField.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserGameSettings.h"
#include "model/player/UserPart.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/SortOrder.h"

namespace vantrel {

VANTREL_USER_PART(GameSettingsWrapper, UserGameSettings, "s")

static SettingState StateOf(bool enabled) { return enabled ? SettingState::Enabled : SettingState::Disabled; }

UserGameSettings& GameSettingsWrapper::SettingsData() const {
    auto& settings = GameData().Get<UserGameSettings>();
    // `settings` refers to the entry in the game data, so the new object stays there and later
    // changes reach it. Even a getter can therefore create it.
    if (!settings) settings = New<UserGameSettings>();
    return *settings;
}

bool GameSettingsWrapper::SoundsEnabled() const { return SettingsData().SoundsEnabled; }
bool GameSettingsWrapper::MusicEnabled() const { return SettingsData().MusicEnabled; }
SortOrder GameSettingsWrapper::ContactSortOrder() const { return SettingsData().ContactSortOrder; }
SortOrder GameSettingsWrapper::RadarSortOrder() const { return SettingsData().RadarSortOrder; }

String GameSettingsWrapper::LocaleName() const {
    const auto chosen = SettingsLocalName();
    return chosen.IsNull() ? AppModel::Settings().GetDeviceCulture().Name : chosen;
}
String GameSettingsWrapper::SettingsLocalName() const { return SettingsData().LocaleName; }

Ref<UserGameSettings> GameSettingsWrapper::GetIfDirty() {
    if (!_settingsDirty) return nullptr;
    _settingsDirty = false;
    // The copy contains all options, not only the changed one. Later changes to the live settings
    // don't alter it.
    return Clone(GameData().Get<UserGameSettings>());
}

/// Changes one option and returns true if it had another value before. The next request sends the new value to the
/// server.
template <class T>
bool GameSettingsWrapper::Change(T UserGameSettings::* option, T value) {
    auto& currentValue = SettingsData().*option;
    // An equal value leaves the flag alone, so ApplySettings() marks nothing for sending if the
    // device and the state already agree.
    if (currentValue == value) return false;
    currentValue = value;
    _settingsDirty = true;
    OnChanged.Enqueue();
    return true;
}

void GameSettingsWrapper::SetSoundsEnabled(bool enabled) {
    if (Change(&UserGameSettings::SoundsEnabled, enabled)) AppModel::Settings().SetSoundEnabledLocal(StateOf(enabled));
}
void GameSettingsWrapper::SetMusicEnabled(bool enabled) {
    if (Change(&UserGameSettings::MusicEnabled, enabled)) AppModel::Settings().SetMusicEnabledLocal(StateOf(enabled));
}
void GameSettingsWrapper::SetAnimationEnabled(bool enabled) {
    if (Change(&UserGameSettings::AnimationEnabled, enabled))
        AppModel::Settings().SetAnimationEnabled(StateOf(enabled));
}
void GameSettingsWrapper::SetRadarSortOrder(SortOrder order) {
    if (Change(&UserGameSettings::RadarSortOrder, order)) AppModel::Settings().SetRadarSortOrder(order);
}

void GameSettingsWrapper::SetLocaleName(const String& name) {
    SettingsData().LocaleName = name;
    OnChanged.Enqueue();
}

void GameSettingsWrapper::ApplySettings() {
    MainThread::DispatchOrEnqueue("GameSettingsWrapper.ApplySettings", [] {
        if (!AppModel::IsActive()) return;  // the player has signed out meanwhile
        const auto user = AppModel::EditUser();
        auto& deviceSettings = AppModel::Settings();
        auto& userSettings = user.GameSettings();
        // Any state except Disabled counts as on. If the device says Disabled and the player's
        // state says true, Change() stores false and marks the settings for the server.
        userSettings.SetSoundsEnabled(deviceSettings.SoundEnabledLocal() != SettingState::Disabled);
        userSettings.SetMusicEnabled(deviceSettings.MusicEnabledLocal() != SettingState::Disabled);
        userSettings.SetRadarSortOrder(deviceSettings.RadarSortOrder());
        userSettings.SetAnimationEnabled(deviceSettings.AnimationEnabled() != SettingState::Disabled);
    });
}

void GameSettingsWrapper::SaveOptionToLocal() {
    auto& settings = AppModel::Settings();
    // Writes to the device directly. The setters would find their own values unchanged in Change()
    // and skip the device.
    settings.SetSoundEnabledLocal(StateOf(SoundsEnabled()));
    settings.SetMusicEnabledLocal(StateOf(MusicEnabled()));
    settings.SetRadarSortOrder(RadarSortOrder());
}

// Undo ignores the copy that was taken, because the live settings still hold the latest values.
// Setting the flag is enough for the next Purge to copy them again.
VANTREL_REQUEST_FIELD(UpdatedSettings,
    .Purge = [](UserEditGuard& user) { return user.GameSettings().GetIfDirty(); },
    .Undo = [](UserEditGuard& user, const auto&) { user.GameSettings().UndoGetIfDirty(); },
    .Apply = [](UserEditGuard&) { GameSettingsWrapper::ApplySettings(); })

}
