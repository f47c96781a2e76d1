/*
 * Links the fields of the chat's refresh data and of the ban information to their short names in
 * serialized data. `AddedTime` isn't listed, because the constructor takes it from the server's
 * clock when the client creates the object.
 */
#include "model/messages/ChatRefresh.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/ChatMessage.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(ChatRoomUpdate, Object,
    FIELD(RoomId, "r"),
    FIELD(Messages, "m"),
    FIELD(RoomData, "d"))

VANTREL_TYPE(ChatRefreshRequest, Object,
    FIELD(SessionId, "s"),
    FIELD(KnownMessageId, "i"),
    FIELD(RoomIds, "r"))

VANTREL_TYPE(ChatRefreshResponse, Object,
    FIELD(SessionId, "s"),
    FIELD(KnownMessageId, "i"),
    FIELD(RoomUpdates, "r"))

VANTREL_TYPE(BanRoomInfo, Object,
    FIELD(Reason, "r"),
    FIELD(BannedUntil, "u"),
    FIELD(UserBanned, "b"))

BanRoomInfo::BanRoomInfo() : AddedTime(AppModel::ServerTime().UtcNow()) {}

}
