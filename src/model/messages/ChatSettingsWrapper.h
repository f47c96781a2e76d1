#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserChatSettings;

/// Reads which events of the alliance the player wants to see in the chat.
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

    // Changed settings wait until a request sends them to the server.
    /// Removes and returns the waiting settings. Returns null if there are none.
    Ref<UserChatSettings> GetIfDirty() noexcept;
    /// Call this if the request with the settings has failed. The next request then sends them again.
    void UndoGetIfDirty(const Ref<UserChatSettings>& settings);
    /// Call this after a new state from the server has replaced the settings. Stores the changed settings again if no
    /// request has sent them yet.
    void ApplyIfDirty();

private:
    Ref<UserChatSettings> _changed;
};

}
