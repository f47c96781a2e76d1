#include "model/messages/ChatGetBanInfoCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatRefresh.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(ChatGetBanInfoInput, Object, FIELD(RoomIds, "r"))
VANTREL_TYPE(ChatGetBanInfoOutput, Object, FIELD(RoomsInfo, "r"))

static Ref<ChatGetBanInfoInput> Input(const List<String>& roomIds) {
    auto input = New<ChatGetBanInfoInput>();
    input->RoomIds = roomIds;
    return input;
}

ChatGetBanInfoCmd::ChatGetBanInfoCmd(const List<String>& roomIds)
    : GameCmd("GetBanInfo", Input(roomIds)), _roomIds(roomIds) {}

/// Returns true if the client has received the bans of all these rooms a short time ago. The command then sends
/// nothing.
bool ChatGetBanInfoCmd::OnStarting() {
    const DateTime now = AppModel::ServerTime().UtcNow();
    return _roomIds.All([&](const auto& roomId) {
        const auto info = AppModel::Chat().GetBanInfo(roomId);
        return info && info->AddedTime + ChatManager::BanInfoTimeout >= now;
    });
}

void ChatGetBanInfoCmd::OnOk(const Ref<ChatGetBanInfoOutput>& output) {
    if (output) AppModel::Chat().UpdateBanInfos(output->RoomsInfo);
}

}
