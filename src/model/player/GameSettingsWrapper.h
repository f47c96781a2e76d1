#pragma once

#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserGameSettings;

enum class SortOrder : int32_t;

/// The game's settings. The server and the device both store them. Changes are sent to the server with the next
/// request.
class GameSettingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"GameSettingsWrapper.OnChanged"};

    bool SoundsEnabled() const;
    bool MusicEnabled() const;
    bool AnimationEnabled() const;
    SortOrder ContactSortOrder() const;
    SortOrder RadarSortOrder() const;
    /// Returns the language that the player has chosen, or the language of the device.
    String LocaleName() const;
    /// Returns the language that the player has chosen, or null.
    String SettingsLocalName() const;

    /// Returns a copy of the settings if they have changed since the last call, and null otherwise. The next request
    /// sends this copy.
    Ref<UserGameSettings> GetIfDirty();

protected:
    /// Returns the settings. Creates them with default values if the account has none.
    UserGameSettings& SettingsData() const;

    bool _settingsDirty = false;
};

class GameSettingsWrapper : public GameSettingsWrapperReadOnly {
public:
    using GameSettingsWrapperReadOnly::GameSettingsWrapperReadOnly;

    /// Call this if the request with the changed settings has failed. The next request will send them again.
    void UndoGetIfDirty() noexcept { _settingsDirty = true; }

    // Careful: the functions for sounds, music and animation also copy the setting from the player's state to the
    // device. Even the functions that return the setting do this.
    bool SoundsEnabled() const;
    bool MusicEnabled() const;
    bool AnimationEnabled() const;
    void SetSoundsEnabled(bool enabled);
    void SetMusicEnabled(bool enabled);
    void SetAnimationEnabled(bool enabled);
    void SetRadarSortOrder(SortOrder order);
    /// Sets the language without sending the settings, because the server already knows the new language.
    void SetLocaleName(const String& name);

    /// Copies the device's settings into the player's state, because they have priority over the server's settings.
    /// Runs on the main thread, at once or later.
    static void ApplySettings();
    /// Copies the settings in the player's state to the device. Call this after the sign-in.
    void SaveOptionToLocal() const;

private:
    template <class T>
    bool Change(T UserGameSettings::* option, T value);
};

}
