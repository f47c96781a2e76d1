#include "model/messages/ChatSettingsWrapper.h"

#include <utility>

#include "model/commands/RequestField.h"
#include "model/messages/UserChatSettings.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(ChatSettingsWrapper, UserChatSettings, "z")

Ref<UserChatSettings> ChatSettingsWrapperReadOnly::Get() const {
    const auto& settings = GameData().Get<UserChatSettings>();
    return settings ? New<UserChatSettings>(*settings) : nullptr;
}

void ChatSettingsWrapper::Update(const Ref<UserChatSettings>& settings) {
    _changed = settings;
    ApplyIfDirty();
    ChatChanged.Enqueue();
}

Ref<UserChatSettings> ChatSettingsWrapper::GetIfDirty() noexcept { return std::exchange(_changed, nullptr); }

void ChatSettingsWrapper::UndoGetIfDirty(const Ref<UserChatSettings>& settings) {
    if (!_changed) _changed = settings;
    ApplyIfDirty();
}

void ChatSettingsWrapper::ApplyIfDirty() {
    // `_changed` is the object that the next request sends to the server. A new state from the server overwrites the
    // settings in the player's state. So put a copy there, and keep `_changed` as it is.
    if (_changed) GameData().Get<UserChatSettings>() = New<UserChatSettings>(*_changed);
}

VANTREL_REQUEST_FIELD(UpdatedChatSettings,
    .Purge = [](UserEditGuard& user) { return user.ChatSettings().GetIfDirty(); },
    .Undo = [](UserEditGuard& user, const auto& settings) { user.ChatSettings().UndoGetIfDirty(settings); },
    .Apply = [](UserEditGuard& user) { user.ChatSettings().ApplyIfDirty(); })

}
