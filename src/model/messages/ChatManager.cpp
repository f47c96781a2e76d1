#include "model/messages/ChatManager.h"

#include "base/text/Format.h"
#include "core/LogManager.h"
#include "core/ModelManager.h"
#include "json/JsonMain.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/UserAllianceData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatNotices.h"
#include "model/messages/ChatRefresh.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/ChatSendMessageCmd.h"
#include "model/messages/ChatSettingsWrapper.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/ServerNotification.h"
#include "model/messages/UserChatSettings.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/PlayerTexts.h"

namespace vantrel {

VANTREL_MANAGER(Chat, ChatManager, .OnStop = &ChatManager::Clear)

namespace {

constexpr std::string_view UserNotificationRoomPrefix = "u.";
constexpr std::string_view AllianceNotificationRoomPrefix = "an.";
constexpr std::string_view AllianceRoomPrefix = "a.";
constexpr std::string_view AllianceCustomRoomPrefix = "z.";

/// Returns the number of the room for the current player. Each room is for a range of `usersPerRoom` player ids. If
/// `usersPerRoom` is 0, all players share room 1.
int32_t RoomNumber(int32_t usersPerRoom) {
    return usersPerRoom == 0 ? 1 : static_cast<int32_t>(AppModel::UserId() / usersPerRoom + 1);
}

String RegionalRoomId(Language language, int32_t usersPerRoom) {
    return Format("r.{0}.{1}", LanguageHelper::ToLocale(language), RoomNumber(usersPerRoom));
}

bool Contains(const List<String>& roomIds, const String& roomId) {
    return roomIds.Any([&](const auto& each) { return String::EqualsIgnoreCase(each, roomId); });
}

bool HasAllianceAdminMessages() {
    const auto features = Features();
    return features && features->AllianceAdminMessagesEnabled;
}

}

bool ChatManager::RoomIds::IsRadio(const String& roomId) const {
    return String::EqualsIgnoreCase(Radio, roomId) || Contains(Regional, roomId);
}

/// Public rooms are the global room (`Radio`) and one regional room for each language. Only a limited number of players
/// share a public room, so the player's id decides which one to use. The rooms `Vip` and `UserNotification` are only
/// for this player: the chat with the VIP support, and a hidden room for notifications from the server.
void ChatManager::Init(int32_t usersPerRadioRoom, int32_t usersPerRegionalRoom, int32_t maxMessagesPerRoom) {
    const auto languages = AppModel::Settings().GetEnabledLanguages();
    {  // UpdateAllianceRoomIds() also needs the lock
        const std::lock_guard lock(_lock);
        if (_initialized) return;
        _usersPerRegionalRoom = usersPerRegionalRoom;
        _maxMessagesPerRoom = maxMessagesPerRoom;
        _ids.Radio = Format("m.{0}", RoomNumber(usersPerRadioRoom));
        _ids.Vip = Format("v.{0}", AppModel::UserId());
        _ids.UserNotification = Format("{0}{1}", UserNotificationRoomPrefix, AppModel::UserId());
        for (const auto language : languages)
            _ids.Regional.Add(RegionalRoomId(language, usersPerRegionalRoom));
        _initialized = true;
    }
    UpdateAllianceRoomIds();
}

void ChatManager::Clear() {
    const std::lock_guard lock(_lock);
    _initialized = false;
    _ids = RoomIds();
    _sessionId = _knownMessageId = _requestedSessionId = 0;
    _rooms.Clear();
    ClearMessages();
}

/// Removes all messages, but keeps the rooms. Also forgets from which rooms the player is banned, so the client asks
/// the server again.
void ChatManager::ClearMessages() {
    _mustMarkAsUnread = false;
    for (const auto& room : _rooms) room.Value->Clear();
    _roomBanInfos.Clear();
    _adminMessages = List<Ref<ChatMessage>>::New();
}

Ref<ChatRoom> ChatManager::AddRoom(const String& roomId) {
    auto room = New<ChatRoom>(roomId, _maxMessagesPerRoom, _ids.IsRadio(roomId), _ids.IsVip(roomId));
    _rooms.Set(roomId.ToLower(), room);
    return room;
}

namespace {
struct AllianceRoomIds {
    String Main;                            // null if the player isn't a member
    String Notification;                    // a hidden room with notifications from the server; null like `Main`
    List<String> All = List<String>::New();  // the rooms that the player can read, without the hidden one
};

/// Returns the alliance's chat rooms that the player can read. The main room is open to all members, but not to players
/// who are only invited. The alliance decides which ranks can read its other rooms.
AllianceRoomIds FindAllianceRooms(const UserReadGuard& user) {
    AllianceRoomIds rooms;
    const auto& alliance = user.RawGameData()->AllianceData;
    if (!alliance || !alliance->AllianceId || !alliance->RankId) return rooms;
    const int64_t id = *alliance->AllianceId;
    if (alliance->AllianceChatRooms)
        for (const auto& room : alliance->AllianceChatRooms)
            if (room.Value->Admits(*alliance->RankId))
                rooms.All.Add(ChatManager::GetCustomAllianceRoomId(id, static_cast<AllianceChatRoomId>(room.Key)));
    if (alliance->RankId == AllianceMemberRankId::Invited) return rooms;
    rooms.Main = Format("{0}{1}", AllianceRoomPrefix, id);
    rooms.Notification = Format("{0}{1}", AllianceNotificationRoomPrefix, id);
    rooms.All.Add(rooms.Main);
    return rooms;
}
}

void ChatManager::UpdateAllianceRoomIds() {
    if (!AppModel::IsActive()) return;
    AllianceRoomIds allianceRooms;
    Ref<UserChatSettings> settings;
    {  // release the player's state before `_lock` is taken
        const auto user = AppModel::ReadUser();
        settings = user.ChatSettings().Get();
        allianceRooms = FindAllianceRooms(user);
    }
    const bool showsGameEvents = HasAllianceAdminMessages();
    bool hasNewRoom = false, hasRemovedRoom = false;
    {  // release `_lock` before the event is raised
        const std::lock_guard lock(_lock);
        if (!_initialized) return;
        // Delete the rooms that the player has left. If the player comes back later, the server sends the whole room
        // again, so no messages are missing.
        for (const auto& roomId : _ids.AllianceRooms)
            if (!Contains(allianceRooms.All, roomId)) hasRemovedRoom |= _rooms.Remove(roomId.ToLower());
        _ids.Alliance = allianceRooms.Main;
        _ids.AllianceNotification = allianceRooms.Notification;
        _ids.AllianceRooms = allianceRooms.All;
        for (const auto& roomId : allianceRooms.All) {
            if (_rooms.ContainsKey(roomId.ToLower())) continue;
            const auto room = AddRoom(roomId);
            if (showsGameEvents) room->AddAdminMessages(_adminMessages, settings, /*markAsUnread=*/false);
            hasNewRoom = true;
        }
        if (hasNewRoom) {
            // The server usually sends only new messages, but the new room also needs its old ones. So the next request
            // uses the session id 0, for which the server sends all messages. The answer to an earlier request may
            // still arrive and would replace this 0. `_isNewRoomWaiting` prevents that.
            _sessionId = 0;
            _isNewRoomWaiting = true;
        }
    }
    if (hasNewRoom || hasRemovedRoom) OnChatUpdated.Enqueue();
}

/// Fills in the chat's part of the regular request for updates. The server answers with the messages after
/// `KnownMessageId` from all rooms in `RoomIds`. If the session id is 0, or if the server has begun a new chat session
/// since the last request, it answers with all messages.
void ChatManager::AutorefreshStarting(ChatRefreshRequest& request) {
    const std::lock_guard lock(_lock);
    request.SessionId = _requestedSessionId = _sessionId;
    request.KnownMessageId = _knownMessageId;
    _isNewRoomWaiting = false;  // this request contains all rooms that were added until now
    // Messages in the answer to the first request are old, so they don't count as unread. `_knownMessageId` is 0 until
    // this answer arrives.
    _mustMarkAsUnread = _knownMessageId != 0;
    request.RoomIds = {_ids.Radio, AdminRoomName, _ids.UserNotification, _ids.Vip};
    if (!_ids.AllianceNotification.IsNull()) request.RoomIds.Add(_ids.AllianceNotification);
    request.RoomIds.AddRange(_ids.Regional);
    request.RoomIds.AddRange(_ids.AllianceRooms);
}

struct ChatManager::Incoming {
    List<Ref<ChatRoomUpdate>> Rooms = List<Ref<ChatRoomUpdate>>::New();
    List<Ref<ServerNotification>> UserNotices = List<Ref<ServerNotification>>::New();
    List<Ref<ServerNotification>> AllianceNotices = List<Ref<ServerNotification>>::New();
    // Messages about events in the player's alliance, such as a new alliance city. Null if there are none.
    List<Ref<ChatMessage>> AllianceEventMessages;
    List<Ref<ChatMessage>> AdminMessages;  // messages about events in the whole game, or null
};

/// Cleans the text and the names that players have chosen. Empty names stay empty, because the names from the caches
/// then replace them.
static void Clean(ChatMessage& message) {
    message.Text = PlayerTexts::CleanMessage(message.Text, ChatSendMessageCmd::MaxMessageLength);
    const auto cleanName = [](String& name) {
        if (!String::IsNullOrEmpty(name)) name = PlayerTexts::CleanName(name);
    };
    cleanName(message.UserName);
    if (const auto& event = message.AdministrativeMessage) {
        cleanName(event->AllianceNameA);
        cleanName(event->AllianceNameB);
    }
}

/// Cleans the messages, removes those of blocked players, and sorts all messages by their rooms:
/// - Hidden rooms contain notifications from the server. If a notification is about an event in the player's alliance,
///   ChatNotices::Read() returns a readable message about it.
/// - The room `AdminRoomName` contains messages about events in the game.
/// - All other rooms contain messages from players.
ChatManager::Incoming ChatManager::Prepare(const ChatRefreshResponse& response, const List<int64_t>& blackList) {
    Incoming incoming;
    for (const auto& update : response.RoomUpdates) {
        if (update->RoomId.StartsWith(UserNotificationRoomPrefix)) {
            ChatNotices::Read(update->Messages, incoming.UserNotices);
            continue;
        }
        if (update->RoomId.StartsWith(AllianceNotificationRoomPrefix)) {
            const auto eventMessages = ChatNotices::Read(update->Messages, incoming.AllianceNotices);
            if (eventMessages.Count() > 0) incoming.AllianceEventMessages = eventMessages;
            continue;
        }
        if (update->Messages) {
            for (const auto& message : update->Messages) Clean(*message);
            if (blackList)
                update->Messages.RemoveAll([&](const auto& message) { return blackList.Contains(message->UserId); });
        }
        if (update->RoomId == AdminRoomName)
            incoming.AdminMessages = update->Messages;
        else
            incoming.Rooms.Add(update);
    }
    return incoming;
}

/// The server also sends notifications, as messages of hidden rooms.
List<Ref<ServerNotification>> ChatManager::AutorefreshSucceeded(const Ref<ChatRefreshResponse>& response) {
    auto notices = List<Ref<ServerNotification>>::New();
    if (!response) return notices;
    Ref<UserChatSettings> settings;
    List<int64_t> blackList;
    {  // release the player's state before `_lock` is taken
        const auto user = AppModel::ReadUser();
        settings = user.ChatSettings().Get();
        blackList = user.Messages().BlackList().Clone();
    }
    const bool hasUpdates = !response->RoomUpdates.IsNullOrEmpty();
    const auto incoming = hasUpdates ? Prepare(*response, blackList) : Incoming();
    bool isUnread = false;
    {  // release `_lock` before the event is raised
        const std::lock_guard lock(_lock);
        if (!_initialized) return notices;
        // The session id has changed if the server has begun a new chat session, or if the client has requested all
        // messages with the id 0. In both cases, the answer contains all messages again, so remove the old ones.
        if (response->SessionId != _requestedSessionId) ClearMessages();
        // The next request usually repeats the session id of this answer. But if a room was added after the request,
        // keep the id 0, so that the next request loads the old messages of this room.
        _sessionId = _isNewRoomWaiting ? 0 : response->SessionId;
        _knownMessageId = response->KnownMessageId;
        if (!hasUpdates) return notices;
        notices.AddRange(incoming.UserNotices);
        const bool isInAlliance = !_ids.AllianceNotification.IsNull();  // the player may have left it meanwhile
        if (isInAlliance) notices.AddRange(incoming.AllianceNotices);
        isUnread = Apply(incoming, settings);
    }
    if (isUnread) OnUnreadUpdated.Enqueue();
    RefreshUserNotes();
    return notices;
}

bool ChatManager::Apply(const Incoming& incoming, const Ref<UserChatSettings>& settings) {
    bool isUnread = false;
    for (const auto& update : incoming.Rooms) isUnread |= AddToRoom(*update, settings);
    // Messages about events in the game (`AdminMessages`), such as wars between alliances, appear in all public rooms.
    // The server can turn on that they also appear in the alliance's rooms.
    if (incoming.AdminMessages) {
        _adminMessages.AddRange(incoming.AdminMessages);
        auto roomIds = List<String>{_ids.Radio};
        roomIds.AddRange(_ids.Regional);
        if (HasAllianceAdminMessages()) roomIds.AddRange(_ids.AllianceRooms);
        for (const auto& roomId : roomIds) {
            auto room = _rooms.GetValueOrDefault(roomId.ToLower());
            if (!room) room = AddRoom(roomId);
            room->AddAdminMessages(incoming.AdminMessages, settings, _mustMarkAsUnread);
        }
        isUnread = true;
    }
    // Messages about events in the alliance appear in its main room. Both ids are null if the player has left the
    // alliance since the request was sent.
    if (incoming.AllianceEventMessages && !_ids.Alliance.IsNull() && !_ids.AllianceNotification.IsNull()) {
        if (const auto room = _rooms.GetValueOrDefault(_ids.Alliance.ToLower())) {
            room->AddAdminMessages(incoming.AllianceEventMessages, settings, _mustMarkAsUnread);
            isUnread = true;
        }
    }
    return isUnread;
}

/// Adds the messages to their room, and creates the room if it doesn't exist yet. Returns true if there may be new
/// unread messages.
bool ChatManager::AddToRoom(const ChatRoomUpdate& update, const Ref<UserChatSettings>& settings) {
    // The player has left the alliance in the meantime, so ignore the messages of its rooms.
    if (IsAllianceRoom(update.RoomId) && !Contains(_ids.AllianceRooms, update.RoomId)) return false;
    const auto room = _rooms.GetValueOrDefault(update.RoomId.ToLower());
    if (!room) return AddToNewRoom(update, settings);
    bool isUnread = false;
    if (_mustMarkAsUnread && update.Messages)
        for (const auto& message : update.Messages)
            if (message->UserId != AppModel::UserId()) isUnread |= message->SetRead(false);
    room->AddMessages(update.Messages);
    if (update.RoomData) room->RoomData = update.RoomData;
    return isUnread;
}

/// Creates a room with these messages. Also adds the messages about events in the game that the other rooms already
/// contain. Returns true if the room may have unread messages.
bool ChatManager::AddToNewRoom(const ChatRoomUpdate& update, const Ref<UserChatSettings>& settings) {
    const auto room = AddRoom(update.RoomId);
    room->AddMessages(update.Messages);
    room->RoomData = update.RoomData;
    const bool showsGameEvents =
        !room->IsVipRoom && (!IsAllianceRoom(update.RoomId) || HasAllianceAdminMessages());
    if (!showsGameEvents) return !update.Messages.IsNullOrEmpty();
    room->AddAdminMessages(_adminMessages, settings, _mustMarkAsUnread);
    return true;
}

/// Loads the names of players and alliances in the chat that the client doesn't know yet. Then notifies the screens, so
/// that they show the new messages with these names.
void ChatManager::RefreshUserNotes() {
    auto userIds = HashSet<int64_t>::New(), allianceIds = HashSet<int64_t>::New();
    {  // release `_lock` before the request is sent
        const std::lock_guard lock(_lock);
        for (const auto& room : _rooms) {
            for (const auto& message : room.Value->Messages) {
                userIds.Add(message->UserId);
                const auto& event = message->AdministrativeMessage;
                if (!event) continue;
                if (event->UserId) userIds.Add(*event->UserId);
                if (event->AllianceA) allianceIds.Add(*event->AllianceA);
                if (event->AllianceB) allianceIds.Add(*event->AllianceB);
            }
        }
    }
    // Only ids above 0 belong to players. Don't request public data for other ids, because the server and the support
    // staff have none.
    const auto playerIds = userIds.ToList().Where([](int64_t id) { return id > 0; });
    const auto cmd = GetNotesCmd::ForUnknown(playerIds, allianceIds.ToList());
    if (!cmd) return OnChatUpdated.Enqueue();
    // Notify the screens even if the names couldn't be loaded, so that they show the messages without the names.
    cmd->IfOver([updated = OnChatUpdated] { updated.Enqueue(); })->Execute();
}

String ChatManager::RadioRoomId() const {
    const std::lock_guard lock(_lock);
    return _ids.Radio;
}

String ChatManager::VipRoomId() const {
    const std::lock_guard lock(_lock);
    return _ids.Vip;
}

Ref<ChatRoom> ChatManager::GetVipRoom() const {
    const auto id = VipRoomId();
    return id.IsNull() ? nullptr : GetRoom(id);
}

String ChatManager::AllianceRoomId() const {
    const std::lock_guard lock(_lock);
    return _ids.Alliance;
}

String ChatManager::GetRegionalRoomId(Language language) const {
    const std::lock_guard lock(_lock);
    return RegionalRoomId(language, _usersPerRegionalRoom);
}

String ChatManager::GetCustomAllianceRoomId(int64_t allianceId, AllianceChatRoomId roomId) {
    return Format("{0}{1}.{2}", AllianceCustomRoomPrefix, roomId, allianceId);
}

bool ChatManager::IsRadioRoom(const String& roomId) const {
    const std::lock_guard lock(_lock);
    return _ids.IsRadio(roomId);
}

bool ChatManager::IsVipSupportRoom(const String& roomId) const {
    const std::lock_guard lock(_lock);
    return _ids.IsVip(roomId);
}

bool ChatManager::IsAllianceRoom(const String& roomId) {
    return roomId.StartsWith(AllianceRoomPrefix) || roomId.StartsWith(AllianceCustomRoomPrefix);
}

Ref<ChatRoom> ChatManager::GetRoom(const String& roomId) const {
    if (String::IsNullOrEmpty(roomId)) return nullptr;
    const std::lock_guard lock(_lock);
    const auto room = _rooms.GetValueOrDefault(roomId.ToLower());
    return room ? New<ChatRoom>(*room) : nullptr;
}

void ChatManager::RemoveRoom(const String& roomId) {
    if (String::IsNullOrEmpty(roomId)) return;
    {
        const std::lock_guard lock(_lock);
        _rooms.Remove(roomId.ToLower());
    }
    OnChatUpdated.Enqueue();
}

void ChatManager::ReadMessage(ChatMessage& message) {
    if (message.SetRead(true)) OnUnreadUpdated.Enqueue();
}

List<Ref<ChatMessage>> ChatManager::GetAdminMessages() const {
    const std::lock_guard lock(_lock);
    return _adminMessages.Clone();
}

Ref<BanRoomInfo> ChatManager::GetBanInfo(const String& roomId) const {
    if (String::IsNullOrEmpty(roomId)) return nullptr;
    const std::lock_guard lock(_lock);
    return _roomBanInfos.GetValueOrDefault(roomId.ToLower());
}

void ChatManager::UpdateBanInfo(const String& roomId, const Ref<BanRoomInfo>& info) {
    const std::lock_guard lock(_lock);
    _roomBanInfos.Set(roomId.ToLower(), info);
}

void ChatManager::UpdateBanInfos(const Dictionary<String, Ref<BanRoomInfo>>& infos) {
    if (!infos) return;
    for (const auto& info : infos) UpdateBanInfo(info.Key, info.Value);
}

}
