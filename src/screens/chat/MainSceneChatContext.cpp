#include "screens/chat/MainSceneChatContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/market/VipSupportWrapper.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatRoom.h"
#include "model/player/UserReadGuard.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MainSceneChatContext, RefreshableContext)

void MainSceneChatContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(AppModel::Chat().OnChatUpdated);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Chat().OnRoomsChanged);
    Subscriber.Enable(user.VipSupport().OnChange);
}

/// Messages arrive only some time after the start of the game. So the room is selected automatically at each refresh,
/// until a room has messages or the player chooses a room. After that, another room is selected only if the list of
/// available rooms has changed. While the chat's screen is open, its room stays selected as long as the room exists,
/// because the player may be writing a message.
void MainSceneChatContext::Refresh(const UserReadGuard& user) {
    const auto previousTabs = _tabs;
    _tabs = ChatRooms::Available(user);
    const bool isChatOpen = AppViewModel::Forms()->CurrentChain().Any(
        [](const auto& form) { return form->Type() == FormType::ChatForm; });
    if (isChatOpen && _tabs.Contains(Tab())) return;
    if (!_isSelectionFixed) {
        _isSelectionFixed = _tabs.Any([&](ChatTab tab) {
            const auto room = ChatRooms::Get(user, tab);
            return room && room->Messages.Count() > 0;
        });
        Show(ChatRooms::GetDefault(user));
    } else if (!std::ranges::equal(previousTabs, _tabs)) {
        Show(Choose(previousTabs));
    }
}

void MainSceneChatContext::Select(ChatTab tab) {
    if (!ChatRooms::Available(AppModel::ReadUser()).Contains(tab)) return;
    _isSelectionFixed = true;
    Show(tab);
}

/// Returns the room to select after the available rooms have changed:
/// - If the player has joined an alliance or its rooms have changed: the common room of the alliance.
/// - If the player has left the alliance: the regional room, or the global room if there is no regional one.
/// - Otherwise: the current room, or the global room if the current one no longer exists.
ChatTab MainSceneChatContext::Choose(const List<ChatTab>& previousTabs) const {
    using enum ChatTab;
    const auto hasChanged = [&](ChatTab tab) { return previousTabs.Contains(tab) != _tabs.Contains(tab); };
    const bool haveAllianceRoomsChanged =
        hasChanged(Alliance) || hasChanged(AllianceMain) || hasChanged(AllianceTrusted);
    if (haveAllianceRoomsChanged) {
        if (_tabs.Contains(Alliance)) return Alliance;
        return _tabs.Contains(Regional) ? Regional : Global;
    }
    return _tabs.Contains(Tab()) ? Tab() : Global;
}
}
