#pragma once

#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserGameSettings;

enum class SortOrder : int32_t;

/// The game's options. The server keeps them, and so does the device; what was changed goes to the server with the next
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
    /// That of the device until the player has chosen a language.
    String LocaleName() const;
    /// As the player chose it; absent until then.
    String SettingsLocalName() const;

    /// For the next request: a copy of the options if they were changed since the last one that took them, else null.
    Ref<UserGameSettings> GetIfDirty();

protected:
    /// Of an account without options: as they are made.
    UserGameSettings& SettingsData() const;

    bool _settingsDirty = false;
};

class GameSettingsWrapper : public GameSettingsWrapperReadOnly {
public:
    using GameSettingsWrapperReadOnly::GameSettingsWrapperReadOnly;

    /// The request failed that took the changed options along.
    void UndoGetIfDirty() noexcept { _settingsDirty = true; }

    // All of these keep the device's copy equal.
    bool SoundsEnabled() const;
    bool MusicEnabled() const;
    bool AnimationEnabled() const;
    void SetSoundsEnabled(bool enabled);
    void SetMusicEnabled(bool enabled);
    void SetAnimationEnabled(bool enabled);
    void SetRadarSortOrder(SortOrder order);
    /// The server knows it already. The options go there as a whole, so that a former language would come back.
    void SetLocaleName(const String& name);

    /// The player's choice on this device goes before what a refresh brought. On the main thread, at once or later.
    static void ApplySettings();
    /// After the sign-in the device takes the server's options.
    void SaveOptionToLocal() const;

private:
    template <class T>
    bool Change(T UserGameSettings::* option, T value);
};

}
