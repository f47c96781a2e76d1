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

/// Which rooms of the chat the player has, and what is new there.
class ChatRooms {
public:
    /// Those that he may read.
    static List<ChatTab> Available(const UserReadGuard& user);
    /// Absent where he has no such room.
    static String GetId(const UserReadGuard& user, ChatTab tab);
    /// Null when nothing is known of it yet.
    static Ref<ChatRoom> Get(const UserReadGuard& user, ChatTab tab);
    /// What the alliance's leader has set up there; null where he hasn't.
    static Ref<AllianceChatRoomData> GetSettings(const UserReadGuard& user, std::optional<AllianceChatRoomId> room);
    static int32_t GetUnreadCount(const UserReadGuard& user, ChatTab tab);
    /// Where somebody has written not long ago, the alliance's rooms first.
    static ChatTab GetDefault(const UserReadGuard& user);

    /// Absent for a room that isn't the alliance's.
    static std::optional<AllianceChatRoomId> GetAllianceRoom(ChatTab tab);
    /// Returns `tab`. If `tab` is an empty room of the alliance, returns the alliance's room with the newest message.
    static ChatTab GetWithMessages(const UserReadGuard& user, ChatTab tab);
    /// For how long somebody may not write there yet. Below a minute it counts seconds.
    static String GetBanText(TimeSpan left);
    /// Of the regional room.
    static Language GetRegionalLanguage(const UserReadGuard& user);
};

}
