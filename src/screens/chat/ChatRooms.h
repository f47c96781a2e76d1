#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class AllianceChatRoomData;
class ChatRoom;
class UserReadGuard;
enum class AllianceChatRoomId : int32_t;
enum class Language : int32_t;

VANTREL_ENUM(ChatTab, int32_t, Global = 0, Regional = 1, Alliance = 2, AllianceMain = 3, AllianceTrusted = 4, Vip = 5)

/// Helper functions for the chat rooms that the player can use.
class ChatRooms {
public:
    /// Returns the rooms that the player can read.
    static List<ChatTab> Available(const UserReadGuard& user);
    /// Returns the id of the room on the chat server, or null if the player has no such room.
    static String GetId(const UserReadGuard& user, ChatTab tab);
    /// Returns the room for this tab, or null if the room isn't loaded yet.
    static Ref<ChatRoom> Get(const UserReadGuard& user, ChatTab tab);
    /// Returns the name of an alliance's room, the ranks that can read it, and its banned members. Returns null if the
    /// room doesn't exist.
    static Ref<AllianceChatRoomData> GetSettings(const UserReadGuard& user, std::optional<AllianceChatRoomId> room);
    static int32_t GetUnreadCount(const UserReadGuard& user, ChatTab tab);
    /// Returns true if somebody has written in one of the player's rooms during the last 3 minutes.
    static bool IsAnybodyTalking(const UserReadGuard& user);
    /// Returns the room to show until the player chooses one: a room with recent messages, preferably one of the
    /// alliance.
    static ChatTab GetDefault(const UserReadGuard& user);

    /// Returns the alliance's room for this tab, or null if the tab isn't a room of the alliance.
    static std::optional<AllianceChatRoomId> GetAllianceRoom(ChatTab tab);
    /// An alliance can have several rooms. If `tab` is one of them and has no messages, returns the one with the newest
    /// message. Otherwise returns `tab`.
    static ChatTab GetWithMessages(const UserReadGuard& user, ChatTab tab);
    /// Returns a text with the remaining time of a ban. If less than a minute remains, the text contains the seconds.
    static String GetBanText(TimeSpan remainingTime);
    static Language GetRegionalLanguage(const UserReadGuard& user);
};

}
