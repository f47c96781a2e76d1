#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserChatSettings;

/// Which notices of the alliance the player wants to read in the chat.
class ChatSettingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ChatChanged{"ChatSettingsWrapper.ChanChanged"};

    /// A copy, to change and hand to `Update`; absent when nothing was ever chosen.
    Ref<UserChatSettings> Get() const;
};

class ChatSettingsWrapper : public ChatSettingsWrapperReadOnly {
public:
    using ChatSettingsWrapperReadOnly::ChatSettingsWrapperReadOnly;

    /// The server learns of it with the next request.
    void Update(const Ref<UserChatSettings>& settings);

    // What the server hasn't been told yet: taken out for a request, given back when that failed, and laid over a state
    // that the server has sent.
    Ref<UserChatSettings> GetIfDirty() noexcept;
    void UndoGetIfDirty(const Ref<UserChatSettings>& settings);
    void ApplyIfDirty();

private:
    Ref<UserChatSettings> _changed;
};

}
