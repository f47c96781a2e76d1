#include "model/messages/ChatRefresh.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/ChatMessage.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(ChatRoomUpdate, Object, "Assets.Core.Model.Chat.ChatRoomUpdate",
    FIELD(RoomId, "r"),
    FIELD(Messages, "m"),
    FIELD(RoomData, "d"))

VANTREL_TYPE(ChatRefreshRequest, Object, "Assets.Core.Model.Chat.ChatRefreshRequest",
    FIELD(SessionId, "s"),
    FIELD(KnownMessageId, "i"),
    FIELD(RoomIds, "r"))

VANTREL_TYPE(ChatRefreshResponse, Object, "Assets.Core.Model.Chat.ChatRefreshResponse",
    FIELD(SessionId, "s"),
    FIELD(KnownMessageId, "i"),
    FIELD(RoomUpdates, "r"))

VANTREL_TYPE(BanRoomInfo, Object, "Assets.Core.Model.Chat.BanRoomInfo",
    FIELD(Reason, "r"),
    FIELD(BannedUntil, "u"),
    FIELD(UserBanned, "b"))

BanRoomInfo::BanRoomInfo() : AddedTime(AppModel::ServerTime().UtcNow()) {}

}
