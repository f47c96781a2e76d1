#include "screens/chat/MainSceneChatContext.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/market/VipSupportWrapper.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatRoom.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(MainSceneChatContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.MainSceneChatContext")

void MainSceneChatContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(AppModel::Chat().OnChatUpdated);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Chat().OnRoomsChanged);
    Subscriber.Enable(user.VipSupport().OnChange);
}

void MainSceneChatContext::Refresh(const UserReadGuard& user) {
    const auto before = std::exchange(_tabs, ChatRooms::Available(user));
    if (!_isChosen) {
        _isChosen = _tabs.Any([&](ChatTab tab) {
            const auto room = ChatRooms::Get(user, tab);
            return room && room->Messages.Count() > 0;
        });
        Show(ChatRooms::GetDefault(user));
    } else if (!std::ranges::equal(before, _tabs)) {
        Show(Choose(before));
    }
}

void MainSceneChatContext::Select(ChatTab tab) {
    _isChosen = true;
    Show(tab);
}

void MainSceneChatContext::SelectNew(ChatTab tab) {
    const auto tabs = ChatRooms::Available(AppModel::ReadUserOrUseCurrent());
    if (!tabs.Contains(tab)) return;
    _tabs = tabs;  // otherwise `Refresh` would see a change of the rooms and select another one
    Select(tab);
}

ChatTab MainSceneChatContext::Choose(const List<ChatTab>& before) const {
    using enum ChatTab;
    const auto hasChanged = [&](ChatTab tab) { return before.Contains(tab) != _tabs.Contains(tab); };
    if (std::ranges::any_of(std::initializer_list{Alliance, AllianceMain, AllianceTrusted}, hasChanged))
        return _tabs.Contains(Alliance) ? Alliance : _tabs.Contains(Regional) ? Regional : Global;
    return _tabs.Contains(Tab()) ? Tab() : Global;
}

}
