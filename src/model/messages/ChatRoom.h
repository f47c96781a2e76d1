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

/// The latest messages of a room. Only the `ChatManager` changes its rooms, under its lock. Other classes get copies.
class ChatRoom : public Object {
public:
    ChatRoom(const String& roomId, int32_t maxMessages, bool isRadioRoom, bool isVipRoom)
        : RoomId(roomId), MaxMessages(maxMessages), IsRadioRoom(isRadioRoom), IsVipRoom(isVipRoom) {}
    ChatRoom(const ChatRoom& other);

    const String RoomId;
    const int32_t MaxMessages;
    const bool IsRadioRoom;
    const bool IsVipRoom;
    List<Ref<ChatMessage>> Messages = List<Ref<ChatMessage>>::New();  // the oldest message first
    Dictionary<String, String> RoomData;  // can be null

    /// Adds messages to the end. Removes the oldest ones if there are more than `MaxMessages`. A message with
    /// `ClearRoom` removes itself and all messages before it.
    void AddMessages(const List<Ref<ChatMessage>>& messages);
    /// Inserts messages about events in the game, sorted by time. Skips the kinds of events that the player has
    /// switched off.
    void AddAdminMessages(const List<Ref<ChatMessage>>& messages, const Ref<const UserChatSettings>& settings,
                          bool markAsUnread);
    void Clear() { Messages.Clear(); }
    bool IsShow(AdministrativeChatMessageType type, const Ref<const UserChatSettings>& settings) const;
};

}
