#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserChatSettings;

/// Reads the player's settings for the chat. They decide which messages about events in the game the chat shows.
class ChatSettingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ChatChanged{"ChatSettingsWrapper.ChanChanged"};

    /// Returns a copy that can be changed and passed to `Update`. Returns null if the player has never changed the
    /// settings.
    Ref<UserChatSettings> Get() const;
};

class ChatSettingsWrapper : public ChatSettingsWrapperReadOnly {
public:
    using ChatSettingsWrapperReadOnly::ChatSettingsWrapperReadOnly;

    /// Stores new settings. The next request sends them to the server.
    void Update(const Ref<UserChatSettings>& settings);

    // The next request calls GetIfDirty() to get changed settings, and sends them to the server.
    /// Returns the changed settings that no request has sent yet, or null if there are none. The next call returns
    /// null.
    Ref<UserChatSettings> GetIfDirty() noexcept;
    /// Call this if the request with the settings has failed. The next request then sends them again.
    void UndoGetIfDirty(const Ref<UserChatSettings>& settings);
    /// Call this after the server has sent a new state of the player. It contains the old settings if no request has
    /// sent the changed ones yet. Then this function stores the changed settings again.
    void ApplyIfDirty();

private:
    Ref<UserChatSettings> _changed;
};

}
