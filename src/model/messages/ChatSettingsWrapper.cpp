#include "model/messages/ChatSettingsWrapper.h"

#include <utility>

#include "model/commands/RequestField.h"
#include "model/messages/UserChatSettings.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(ChatSettingsWrapper, UserChatSettings, "z")

Ref<UserChatSettings> ChatSettingsWrapper::Get() const {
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
    // Store a copy in the player's state. If the server sends a new state, its old settings overwrite this copy, but
    // not `_changed`, which the next request still has to send.
    if (_changed) GameData().Get<UserChatSettings>() = New<UserChatSettings>(*_changed);
}

VANTREL_REQUEST_FIELD(UpdatedChatSettings,
    .Purge = [](UserEditGuard& user) { return user.ChatSettings().GetIfDirty(); },
    .Undo = [](UserEditGuard& user, const auto& settings) { user.ChatSettings().UndoGetIfDirty(settings); },
    .Apply = [](UserEditGuard& user) { user.ChatSettings().ApplyIfDirty(); })

}
