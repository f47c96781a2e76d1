#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ChatMessage;

/// What is new in one room.
class ChatRoomUpdate : public Object {
    VANTREL_OBJECT(ChatRoomUpdate)
    String RoomId;
    List<Ref<ChatMessage>> Messages;  // the oldest first
    Dictionary<String, String> RoomData;
};

/// The chat's part of an automatic refresh.
class ChatRefreshRequest : public Object {
    VANTREL_OBJECT(ChatRefreshRequest)
    int64_t SessionId = 0;  // 0 asks for all that is in the rooms
    int64_t KnownMessageId = 0;
    List<String> RoomIds;
};

class ChatRefreshResponse : public Object {
    VANTREL_OBJECT(ChatRefreshResponse)
    int64_t SessionId = 0;
    int64_t KnownMessageId = 0;
    List<Ref<ChatRoomUpdate>> RoomUpdates;
};

/// Whether the player may write in a room.
class BanRoomInfo : public Object {
    VANTREL_OBJECT(BanRoomInfo)
    String Reason;
    std::optional<DateTime> BannedUntil;
    bool UserBanned = false;
    const DateTime AddedTime;  // when the client learned of it, in server time

    BanRoomInfo();
};

}
