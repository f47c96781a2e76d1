#pragma once

#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserGameSettings;

enum class SortOrder : int32_t;

/// The game's settings, such as the sound. They are stored twice: in the player's state, which the server saves, and on
/// the device. Changes are sent to the server with the next request.
class GameSettingsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"GameSettingsWrapper.OnChanged"};

    bool SoundsEnabled() const;
    bool MusicEnabled() const;
    SortOrder ContactSortOrder() const;
    SortOrder RadarSortOrder() const;
    /// Returns the language that the player has chosen, or the language of the device.
    String LocaleName() const;
    /// Returns the language that the player has chosen, or null.
    String SettingsLocalName() const;

    /// Returns a copy of the settings if they have changed since the last call, and null otherwise. The next request
    /// sends this copy.
    Ref<UserGameSettings> GetIfDirty();

    /// Call this if the request with the changed settings has failed. The next request will send them again.
    void UndoGetIfDirty() noexcept { _settingsDirty = true; }

    // These functions also change the setting on the device.
    void SetSoundsEnabled(bool enabled);
    void SetMusicEnabled(bool enabled);
    void SetAnimationEnabled(bool enabled);
    void SetRadarSortOrder(SortOrder order);

    /// Sets the language in the player's state. `SetUserLocaleCmd` has already sent it to the server, so the next
    /// request doesn't contain it.
    void SetLocaleName(const String& name);

    /// Copies the device's settings into the player's state. Call this when the server has sent the whole state again
    /// during the game, so that the player's choice on the device stays valid. If another thread calls this function,
    /// the main thread copies the settings later.
    static void ApplySettings();
    /// Copies the settings in the player's state to the device. Call this after the sign-in, when the settings from the
    /// server replace those of the device.
    void SaveOptionToLocal();

private:
    /// Returns the settings. Creates them with default values if the account has none.
    UserGameSettings& SettingsData() const;
    template <class T>
    bool Change(T UserGameSettings::* option, T value);

    bool _settingsDirty = false;
};

}
