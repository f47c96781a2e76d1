#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserChatSettings;

/// The player's settings for the chat. They decide which messages about events in the game the chat shows.
class ChatSettingsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ChatChanged{"ChatSettingsWrapper.ChanChanged"};

    /// Returns a copy that can be changed and passed to `Update`. Returns null if the player has never changed the
    /// settings.
    Ref<UserChatSettings> Get() const;

    /// Stores new settings. The next request sends them to the server.
    void Update(const Ref<UserChatSettings>& settings);

    /// Returns the settings if the player has changed them since the last request, or null otherwise. Each request
    /// calls this function and sends the result to the server. A second call returns null.
    Ref<UserChatSettings> GetIfDirty() noexcept;
    /// Call this if the request with the settings has failed. The next request then sends them again.
    void UndoGetIfDirty(const Ref<UserChatSettings>& settings);
    /// Call this after the server has sent a new state of the player. If no request has sent the changed settings yet,
    /// the new state still contains the old ones. Then this function replaces them by the changed settings.
    void ApplyIfDirty();

private:
    Ref<UserChatSettings> _changed;
};

}
