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

/// The new messages of one chat room, as the server sends them.
class ChatRoomUpdate : public Object {
    VANTREL_OBJECT(ChatRoomUpdate)
    String RoomId;
    List<Ref<ChatMessage>> Messages;  // the oldest message first
    Dictionary<String, String> RoomData;
};

/// The chat's part of the request for an automatic refresh.
class ChatRefreshRequest : public Object {
    VANTREL_OBJECT(ChatRefreshRequest)
    int64_t SessionId = 0;  // 0 requests all messages of the rooms
    int64_t KnownMessageId = 0;
    List<String> RoomIds;
};

class ChatRefreshResponse : public Object {
    VANTREL_OBJECT(ChatRefreshResponse)
    int64_t SessionId = 0;
    int64_t KnownMessageId = 0;
    List<Ref<ChatRoomUpdate>> RoomUpdates;
};

/// Says whether the player is banned from a chat room, until when, and why.
class BanRoomInfo : public Object {
    VANTREL_OBJECT(BanRoomInfo)
    String Reason;
    std::optional<DateTime> BannedUntil;
    bool UserBanned = false;
    const DateTime AddedTime;  // when the client received this, in server time

    BanRoomInfo();
};

}
