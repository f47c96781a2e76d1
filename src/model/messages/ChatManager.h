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

/// The chat rooms that the player may read. They have no connection of their own: what is new comes with the automatic
/// refresh. From any thread.
class ChatManager : public Object {
public:
    static constexpr std::string_view AdminRoomName = "n";
    /// How long the client relies on what it knows of bans.
    static constexpr TimeSpan BanInfoTimeout{TimeSpan::TicksPerMinute};

    const EventNoExcept<> OnChatUpdated{"ChatManager.OnChatUpdated"};
    const UserEvent<> OnUnreadUpdated{"ChatManager.OnUnreadUpdated"};

    /// With what the sign-in tells. Only the first call until `Clear` counts.
    void Init(int32_t usersPerRadioRoom, int32_t usersPerRegionalRoom, int32_t maxMessagesPerRoom);
    /// The model stops.
    void Clear();
    /// The player's alliance, rank or rooms there may have changed.
    void UpdateAllianceRoomIds();

    void AutorefreshStarting(ChatRefreshRequest& request);
    /// Gives the server's notices that came with the messages, for `ServerNotificationsManager`. An absent response has
    /// none.
    [[nodiscard]] List<Ref<ServerNotification>> AutorefreshSucceed(const Ref<ChatRefreshResponse>& response);

    // These are absent where the player has no such room.
    String RadioRoomId() const;
    String VipRoomId() const;
    String AllianceRoomId() const;
    String GetRegionalRoomId(Language language) const;
    static String GetCustomAllianceRoomId(int64_t allianceId, AllianceChatRoomId roomId);

    bool IsRadioRoom(const String& roomId) const;
    bool IsVipSupportRoom(const String& roomId) const;
    static bool IsAllianceRoom(const String& roomId);

    /// A copy of the room as it is now; absent when there is none.
    Ref<ChatRoom> GetRoom(const String& roomId) const;
    /// That of the VIP support.
    Ref<ChatRoom> GetVipRoom() const;
    void RemoveRoom(const String& roomId);
    void ReadMessage(ChatMessage& message);
    /// All of this chat session, in the order in which they came.
    List<Ref<ChatMessage>> GetAdminMessages() const;

    Ref<BanRoomInfo> GetBanInfo(const String& roomId) const;
    void UpdateBanInfo(const String& roomId, const Ref<BanRoomInfo>& info);
    void UpdateBanInfos(const Dictionary<String, Ref<BanRoomInfo>>& infos);

    /// What the chat shows for it; absent where that is nothing.
    static String GetAdministrativeMessage(const Ref<AdministrativeChatMessage>& message);
    static String BuildDiplomaticRelationText(const String& key, const Ref<AdministrativeChatMessage>& message);

private:
    struct RoomIds {
        String Radio;
        String Vip;
        String UserNotification;
        String Alliance;              // absent outside of an alliance, as the next one
        String AllianceNotification;
        List<String> Regional = List<String>::New();
        List<String> AllianceRooms = List<String>::New();

        bool IsRadio(const String& roomId) const;
        bool IsVip(const String& roomId) const { return !Vip.IsNull() && roomId.StartsWith(Vip); }
    };
    /// An answer's updates, looked through before the lock is taken.
    struct Incoming;

    static Incoming Prepare(const ChatRefreshResponse& response, const List<int64_t>& blackList);

    // With the lock.
    Ref<ChatRoom> AddRoom(const String& roomId);
    void StartSession();
    /// These tell whether something unread may have come.
    bool Apply(const Incoming& incoming, const Ref<UserChatSettings>& settings);
    bool AddToRoom(const ChatRoomUpdate& update, const Ref<UserChatSettings>& settings);

    void RefreshUserNotes();

    mutable std::mutex _lock;  // of all below; nothing that takes another lock runs under it
    bool _inited = false;
    RoomIds _ids;
    int32_t _usersPerRegionalRoom = 0;
    int32_t _maxMessagesPerRoom = 0;
    int64_t _sessionId = 0;
    int64_t _knownMessageId = 0;
    int64_t _requestedSessionId = 0;   // of the refresh on its way
    bool _isNewRoomWaiting = false;    // since that refresh started
    bool _isNeedMarkAsUnread = false;  // of what that refresh brings
    Dictionary<String, Ref<ChatRoom>> _rooms = Dictionary<String, Ref<ChatRoom>>::New();  // by ids in lower case
    Dictionary<String, Ref<BanRoomInfo>> _roomBanInfos = Dictionary<String, Ref<BanRoomInfo>>::New();  // likewise
    List<Ref<ChatMessage>> _adminMessages = List<Ref<ChatMessage>>::New();
};

}
