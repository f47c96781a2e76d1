#include "model/messages/ChatSettingsWrapper.h"

#include <utility>

#include "model/messages/UserChatSettings.h"
#include "model/player/UserGameData.h"

namespace vantrel {

Ref<UserChatSettings> ChatSettingsWrapperReadOnly::Get() const {
    const auto& settings = GameData().UserChatSettings;
    return settings ? New<UserChatSettings>(*settings) : nullptr;
}

void ChatSettingsWrapper::Update(const Ref<UserChatSettings>& settings) {
    _changed = settings;
    GameData().UserChatSettings = settings;
    ChatChanged.Enqueue();
}

Ref<UserChatSettings> ChatSettingsWrapper::GetIfDirty() noexcept { return std::exchange(_changed, nullptr); }

void ChatSettingsWrapper::UndoGetIfDirty(const Ref<UserChatSettings>& settings) {
    if (!_changed) _changed = settings;
    ApplyIfDirty();
}

void ChatSettingsWrapper::ApplyIfDirty() {
    if (_changed) GameData().UserChatSettings = _changed;
}

}
