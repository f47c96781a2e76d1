#pragma once

#include <mutex>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "base/TimeSpan.h"
#include "core/EventNoExcept.h"
#include "core/UserEvent.h"

namespace vantrel {

class AdministrativeChatMessage;
class BanRoomInfo;
class ChatMessage;
class ChatRefreshRequest;
class ChatRefreshResponse;
class ChatRoom;
class ChatRoomUpdate;
class ServerNotification;
class UserChatSettings;
enum class AllianceChatRoomId : int32_t;
enum class Language : int32_t;

/// Manages the chat rooms that the player can read. The chat has no connection of its own: new messages come with the
/// automatic refresh. Thread-safe.
class ChatManager : public Object {
public:
    static constexpr std::string_view AdminRoomName = "n";
    /// The client uses stored information about bans for this time. Then it asks the server again.
    static constexpr TimeSpan BanInfoTimeout{TimeSpan::TicksPerMinute};

    const EventNoExcept<> OnChatUpdated{"ChatManager.OnChatUpdated"};
    const UserEvent<> OnUnreadUpdated{"ChatManager.OnUnreadUpdated"};

    /// Sets up the rooms with the values from the sign-in. Further calls have no effect until `Clear` is called.
    void Init(int32_t usersPerRadioRoom, int32_t usersPerRegionalRoom, int32_t maxMessagesPerRoom);
    /// Removes all rooms and messages. Called when the model stops. The chat can't be used until Init() is called
    /// again.
    void Clear();
    /// Adds the alliance's rooms that the player can read now, and removes the others. Call this after the player's
    /// alliance, rank or the alliance's rooms may have changed.
    void UpdateAllianceRoomIds();

    void AutorefreshStarting(ChatRefreshRequest& request);
    /// Processes the chat's part of an automatic refresh. Returns the server notifications that came with the messages;
    /// pass them to the `ServerNotificationsManager`. `response` can be null.
    [[nodiscard]] List<Ref<ServerNotification>> AutorefreshSucceeded(const Ref<ChatRefreshResponse>& response);

    // Return the id of a chat room, or null if the player has no such room.
    String RadioRoomId() const;
    String VipRoomId() const;
    String AllianceRoomId() const;
    String GetRegionalRoomId(Language language) const;
    static String GetCustomAllianceRoomId(int64_t allianceId, AllianceChatRoomId roomId);

    bool IsRadioRoom(const String& roomId) const;
    bool IsVipSupportRoom(const String& roomId) const;
    static bool IsAllianceRoom(const String& roomId);

    /// Returns a copy of the room, or null if it doesn't exist.
    Ref<ChatRoom> GetRoom(const String& roomId) const;
    /// Returns the room in which the player writes to the VIP support, or null.
    Ref<ChatRoom> GetVipRoom() const;
    void RemoveRoom(const String& roomId);
    void ReadMessage(ChatMessage& message);
    /// Returns the messages about events in the game, in the order in which the client has received them.
    List<Ref<ChatMessage>> GetAdminMessages() const;

    Ref<BanRoomInfo> GetBanInfo(const String& roomId) const;
    void UpdateBanInfo(const String& roomId, const Ref<BanRoomInfo>& info);
    void UpdateBanInfos(const Dictionary<String, Ref<BanRoomInfo>>& infos);

    /// Returns the text of a message about an event in the game, for example a war between two alliances. Returns null
    /// if the chat doesn't report this event.
    static String GetAdministrativeMessage(const Ref<AdministrativeChatMessage>& message);
    static String BuildDiplomaticRelationText(const String& key, const Ref<AdministrativeChatMessage>& message);

private:
    struct RoomIds {
        String Radio;
        String Vip;
        String UserNotification;
        String Alliance;              // null if the player has no alliance; so is the next field
        String AllianceNotification;
        List<String> Regional = List<String>::New();
        List<String> AllianceRooms = List<String>::New();

        bool IsRadio(const String& roomId) const;
        bool IsVip(const String& roomId) const { return !Vip.IsNull() && roomId.StartsWith(Vip); }
    };
    /// The messages of one response from the server, sorted by their kind. Prepare() creates this object before `_lock`
    /// is taken, so that other threads don't wait for it.
    struct Incoming;

    static Incoming Prepare(const ChatRefreshResponse& response, const List<int64_t>& blackList);

    // Call these functions only while `_lock` is held.
    Ref<ChatRoom> AddRoom(const String& roomId);
    void ClearMessages();
    // Apply(), AddToRoom() and AddToNewRoom() return true if there may be new unread messages.
    bool Apply(const Incoming& incoming, const Ref<UserChatSettings>& settings);
    bool AddToRoom(const ChatRoomUpdate& update, const Ref<UserChatSettings>& settings);
    bool AddToNewRoom(const ChatRoomUpdate& update, const Ref<UserChatSettings>& settings);

    void RefreshUserNotes();

    mutable std::mutex _lock;  // protects all fields below; don't take another lock while this one is held
    bool _initialized = false;
    RoomIds _ids;
    int32_t _usersPerRegionalRoom = 0;
    int32_t _maxMessagesPerRoom = 0;
    int64_t _sessionId = 0;
    int64_t _knownMessageId = 0;
    int64_t _requestedSessionId = 0;  // the session id that the current refresh has sent
    bool _isNewRoomWaiting = false;   // true if a room was added after the current refresh started
    bool _mustMarkAsUnread = false;   // true if messages of the current refresh count as unread
    Dictionary<String, Ref<ChatRoom>> _rooms = Dictionary<String, Ref<ChatRoom>>::New();  // by room id in lower case
    /// Information about bans of the player, by room id in lower case.
    Dictionary<String, Ref<BanRoomInfo>> _roomBanInfos = Dictionary<String, Ref<BanRoomInfo>>::New();
    List<Ref<ChatMessage>> _adminMessages = List<Ref<ChatMessage>>::New();
};

}
