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

    // These functions handle settings that the server doesn't have yet. A request takes them out with GetIfDirty(). If
    // it fails, UndoGetIfDirty() puts them back. ApplyIfDirty() writes them into a new state from the server.
    Ref<UserChatSettings> GetIfDirty() noexcept;
    void UndoGetIfDirty(const Ref<UserChatSettings>& settings);
    void ApplyIfDirty();

private:
    Ref<UserChatSettings> _changed;
};

}
