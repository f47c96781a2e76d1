#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ChatMessage;
class UserChatSettings;
enum class AdministrativeChatMessageType : int32_t;

/// The newest messages of a room. The `ChatManager` changes its rooms under its lock and hands copies out.
class ChatRoom : public Object {
public:
    ChatRoom(const String& roomId, int32_t maxMessages, bool isRadioRoom, bool isVipRoom)
        : RoomId(roomId), MaxMessages(maxMessages), IsRadioRoom(isRadioRoom), IsVipRoom(isVipRoom) {}
    ChatRoom(const ChatRoom& other);

    const String RoomId;
    const int32_t MaxMessages;
    const bool IsRadioRoom;
    const bool IsVipRoom;
    List<Ref<ChatMessage>> Messages = List<Ref<ChatMessage>>::New();  // the oldest first
    Dictionary<String, String> RoomData;  // may be absent

    /// Drops the oldest ones when there are too many, and whatever came before a message that clears the room.
    void AddMessages(const List<Ref<ChatMessage>>& messages);
    /// Puts those that the player wants to see in their places by time.
    void AddAdminMessages(const List<Ref<ChatMessage>>& messages, const Ref<const UserChatSettings>& settings,
                          bool markAsUnread);
    void Clear() { Messages.Clear(); }
    bool IsShow(AdministrativeChatMessageType type, const Ref<const UserChatSettings>& settings) const;
};

}
