#include "model/messages/MessageWrapper.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/commands/RequestField.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/heroes/EffectItem.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageDialogs.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/UserGlobalMessageData.h"
#include "model/messages/UserMessageData.h"
#include "model/player/StatsWrapper.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/AbTestManager.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(MessageWrapper, MessageData)
VANTREL_USER_RECORD(GlobalMessagesData)

// Letters and reports

UserMessageData& MessageWrapper::Data() const {
    auto& data = GameData().MessageData;
    if (!data) data = New<UserMessageData>();
    return *data;
}

bool MessageWrapper::IsExternal() {
    const auto features = Features();
    return features && features->Messages->ExternalStorageEnabled;
}

/// The server stores the messages either separately (external) or in the player's state. There is a class for each
/// case.
MessagesRepository& MessageWrapper::Mail() const {
    if (!_repository) {
        const auto dialogs = Service<MessageDialogs>();
        if (IsExternal())
            _repository = New<ExternalMessagesRepository>(&User(), dialogs);
        else
            _repository = New<UserMessagesRepository>(&User(), dialogs);
    }
    return *_repository;
}

std::optional<int64_t> MessageWrapper::LastKnownMessageId() const {
    return IsExternal() ? Mail().LastKnownMessageId() : std::nullopt;
}

const List<int64_t>& MessageWrapper::BlackList() const { return Data().BlackList; }
bool MessageWrapper::DenyLowLevelUserSendMessage() const {
    const auto& data = GameData().MessageData;
    return data && data->DenyLowLevelUserSendMessage;
}

/// Empties the set and returns its elements. Returns null if there are none.
template <class T>
static List<T> Purge(HashSet<T>& ids) {
    if (ids.Count() == 0) return nullptr;
    return std::exchange(ids, HashSet<T>::New()).ToList();
}
template <class T>
static void UndoPurge(HashSet<T>& ids, const List<T>& purged) {
    for (const T id : purged) ids.Add(id);
}

List<int64_t> MessageWrapper::PurgeReadMessages() { return Purge(_readMessageIds); }
List<int64_t> MessageWrapper::PurgeRemovedMessages() { return Purge(_removedMessageIds); }
List<int32_t> MessageWrapper::PurgeReadGlobalMessages() { return Purge(_readGlobalMessageIds); }
void MessageWrapper::UndoPurgeReadMessages(const List<int64_t>& ids) { UndoPurge(_readMessageIds, ids); }
void MessageWrapper::UndoPurgeRemovedMessages(const List<int64_t>& ids) { UndoPurge(_removedMessageIds, ids); }
void MessageWrapper::UndoPurgeReadGlobalMessages(const List<int32_t>& ids) { UndoPurge(_readGlobalMessageIds, ids); }

/// Returns true if the player wrote the message. Such letters never count as unread.
static bool IsWrittenBy(int64_t userId, const Message& message) {
    return message.IsUserMessage() && message.Body->UserIdFrom == userId;
}

/// Gives the letter the next free id, as the server does. The player's own letters count as read.
void MessageWrapper::AddMessage(const Ref<Message>& message) {
    message->CensorText();
    if (!message->Header) message->Header = New<MessageHeader>();
    message->Header->Id = Data().NextMessageId;
    message->Header->Revision = GameData().Revision;
    message->Header->IsRead = false;
    Mail().Add(message, /*updateCounters=*/true);
    if (IsWrittenBy(User().Id, *message)) MarkMessageAsRead(message, /*force=*/false);
    ++Data().NextMessageId;
    OnMessagesAdded.Enqueue();
    OnMessagesChanged.Enqueue();
}

/// Removes messages, and stores their ids so that the next request tells the server. Returns false if none of the
/// messages was found.
bool MessageWrapper::RemoveMessagesImpl(const List<int64_t>& messageIds) {
    const auto removed = Mail().Remove(messageIds);
    for (const int64_t id : removed) {
        _removedMessageIds.Add(id);      // until a request has sent it
        _everRemovedMessageIds.Add(id);  // because older answers of the server can still contain the message
    }
    return removed.Count() != 0;
}

void MessageWrapper::RemoveMessages(const List<int64_t>& messageIds) {
    if (RemoveMessagesImpl(messageIds)) OnMessagesChanged.Enqueue();
}

void MessageWrapper::RemoveDialog(int64_t withUserId) {
    if (const auto dialog = Mail().GetDialog(withUserId)) RemoveAllDialogs({dialog});
}

/// Removes all messages of these conversations. Null elements of the list are skipped.
void MessageWrapper::RemoveAllDialogs(const List<Ref<MessageDialog>>& dialogs) {
    if (dialogs.Count() == 0) return;
    auto ids = List<int64_t>::New();
    for (const auto& dialog : dialogs)
        if (dialog)
            for (const auto& message : dialog->Messages()) ids.Add(message->Header->Id);
    ids.Reverse();  // start with the newest messages, because a conversation finds them faster
    RemoveMessagesImpl(ids);
    OnMessagesChanged.Enqueue();
}

bool MessageWrapper::MarkMessageAsReadImpl(Message& message, bool force) {
    if (message.Header->IsRead && !force) return false;
    message.Header->IsRead = true;
    _readMessageIds.Add(message.Header->Id);
    Mail().MarkAsRead(message);
    return true;
}

void MessageWrapper::MarkMessageAsRead(int64_t messageId) {
    MarkMessageAsRead(Mail().GetMessage(messageId), /*force=*/false);
}

void MessageWrapper::MarkMessageAsRead(const Ref<Message>& message, bool force) {
    if (!message || !MarkMessageAsReadImpl(*message, force)) return;
    Mail().UpdateCounters(*message);
    OnMessagesChanged.Enqueue();
}

void MessageWrapper::MarkMessagesAsRead(const List<int64_t>& messageIds) {
    for (const int64_t id : messageIds) MarkMessageAsRead(id);
}

bool MessageWrapper::MarkDialogAsReadImpl(const Ref<MessageDialog>& dialog) {
    if (!dialog) return false;
    bool isChanged = false;
    for (const auto& message : dialog->Messages()) isChanged |= MarkMessageAsReadImpl(*message, /*force=*/false);
    if (isChanged) dialog->UpdateCounters();
    return isChanged;
}

void MessageWrapper::MarkDialogAsRead(int64_t withUserId) {
    if (MarkDialogAsReadImpl(Mail().GetDialog(withUserId))) OnMessagesChanged.Enqueue();
}

void MessageWrapper::MarkAllDialogsAsRead(const List<Ref<MessageDialog>>& dialogs) {
    bool isChanged = false;
    for (const auto& dialog : dialogs) isChanged |= MarkDialogAsReadImpl(dialog);
    if (isChanged) OnMessagesChanged.Enqueue();
}

void MessageWrapper::ApplyReadMessages() {
    for (const int64_t id : _readMessageIds.ToList()) MarkMessageAsRead(Mail().GetMessage(id), /*force=*/true);
}
void MessageWrapper::ApplyDeletedMessages() {
    if (_removedMessageIds.Count() == 0 || IsExternal()) return;
    // The server doesn't know yet that the player has removed these messages, so its new state can still contain them.
    // Remove them again. Skip the others, because Remove() logs an error for each missing message.
    RemoveMessagesImpl(_removedMessageIds.ToList().Where([&](int64_t id) { return Mail().GetMessage(id) != nullptr; }));
}

void MessageWrapper::AddToBlackList(int64_t userId) {
    auto& blackList = Data().BlackList;
    if (!blackList) blackList = List<int64_t>::New();
    if (!blackList.Contains(userId)) blackList.Add(userId);
    OnBlackListChanged.Enqueue();
}
void MessageWrapper::RemoveFromBlackList(int64_t userId) {
    if (auto& blackList = Data().BlackList) blackList.Remove(userId);
    OnBlackListChanged.Enqueue();
}
void MessageWrapper::SetDenyLowLevelUserSendMessage(bool value) { Data().DenyLowLevelUserSendMessage = value; }

void MessageWrapper::OnReceived(UserEditGuard& user, const Ref<Message>& message) {
    auto& notifications = user.Notifications();
    notifications.Enqueue(notifications.GetMessageReceivedNotifications(user, message));
    if (IsWrittenBy(user.Id(), *message)) MarkMessageAsRead(message, /*force=*/false);
    ProcessBattle(*message);
    OnMessagesAdded.Enqueue();
}

void MessageWrapper::Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters,
                            const List<Ref<Message>>& messages) {
    if (_repository || IsExternal()) Mail().Update(user, counters, messages);
}

/// A battle can change what the map shows about a player or a city, for example that the player was robbed recently.
void MessageWrapper::ProcessBattle(const Message& message) {
    if (!message.Body || message.Body->TypeId != MessageTypeId::BattleResult || !message.Body->BattleResult) return;
    const auto& battle = *message.Body->BattleResult;
    const DateTime time = message.Body->Time;
    auto& publicUserData = AppModel::UserNotes();
    if (battle.AttackerWon) {
        const auto& city = battle.AllianceCityInfo;
        switch (battle.AttackerTroopsOrder) {
        case TroopsOrderId::Robbery: publicUserData.UpdateRobberyDate(battle.DefenderUserId, time); break;
        case TroopsOrderId::MissileStrike: publicUserData.UpdateMissileStrikeDate(battle.DefenderUserId, time); break;
        case TroopsOrderId::Attack:
            if (city && city->Downgraded)  // the city of an alliance has lost a level
                AppModel::LocationNotes().Update(city->CityId, [&](LocationNote& note) {
                    if (!note.CityInfo) return;
                    note.CityInfo->LastDowngradeTime = time;
                    note.CityInfo->Level = city->NewLevel;
                });
            else if (battle.ExternalSlotResult)  // an outpost was destroyed
                publicUserData.UpdateExternalSlotBuildingBroken(
                    battle.DefenderUserId, battle.ExternalSlotResult->SlotId, /*broken=*/true);
            break;
        default: break;
        }
    }
    // Players can have timed effects, for example a bonus for their attacks. The report contains the effects of both
    // sides. Store those that haven't ended since the battle.
    const DateTime now = AppModel::ServerTime().UtcNow();
    UpdateEffects(battle.AttackerEffectsByUserId, now);
    UpdateEffects(battle.DefenderEffectsByUserId, now);
}

void MessageWrapper::UpdateEffects(const EffectsByUserId& effects, DateTime now) {
    if (!effects) return;
    for (const auto& [userId, items] : effects)
        if (userId > 0 && items)
            AppModel::UserNotes().Update(userId, items.Where([&](const auto& item) { return item->IsActive(now); }));
}

// News

bool MessageWrapper::IsRead(const GlobalMessage& message) const {
    const auto& data = GameData().GlobalMessagesData;
    return !data || !data->UnreadMessageIds || !data->UnreadMessageIds.Contains(message.Id);
}

int32_t MessageWrapper::GetGlobalMessagesUnreadCount() const {
    return _globalMessages ? _globalMessages.Count([&](const auto& message) { return !IsRead(*message); }) : 0;
}

List<int32_t> MessageWrapper::GetServiceMessageIds() const {
    return _serviceMessages ? _serviceMessages.Select(&GlobalMessage::Id) : List<int32_t>::New();
}

/// A setting from the server decides whether ByMessage() or OnceADay() chooses the message. During an A/B test,
/// OnceADay() chooses it for the players in the test group `News`, and ByMessage() for all others.
MessagePair MessageWrapper::GetShowingMessage() const {
    const auto& mode = Features()->GlobalMessageShowMode;
    const auto onceADay = [&] { return OnceADay(mode->MinLevel, mode->DaysAfterRegistration); };
    switch (mode->Id) {
    case GlobalMessageShowModeId::ByMessage: return ByMessage();
    case GlobalMessageShowModeId::OnceADay: return onceADay();
    case GlobalMessageShowModeId::AbTest:
        return AppModel::AbTest().IsUserInGroup(AbTestGroupId::News) ? onceADay() : ByMessage();
    }
    return {};
}

/// Returns the newest global message that should open now, or an empty pair if there is none. The `ShowMode` of each
/// message says when it opens, for example only until the player has read it, or only at the first sign-in of the day.
MessagePair MessageWrapper::ByMessage() const {
    MessagePair newest;
    if (!_globalMessages) return newest;
    const bool isFirstToday = Owner().Stats().IsFirstSignInToday();
    const auto isShown = [&](const GlobalMessage& message) {
        switch (message.ShowMode) {
        case ShowOnLoginMode::Show: return true;
        case ShowOnLoginMode::ShowIfNotRead: return !IsRead(message);
        case ShowOnLoginMode::ShowOnFirst: return isFirstToday;
        case ShowOnLoginMode::ShowOnFirstIfNotRead: return isFirstToday && !IsRead(message);
        default: return false;
        }
    };
    for (int32_t i = 0; i < _globalMessages.Count(); ++i) {
        const auto& message = _globalMessages[i];
        if ((!newest || message->Id > newest.Message->Id) && isShown(*message)) newest = {message, i};
    }
    return newest;
}

/// Returns the oldest global message that the player hasn't read, or an empty pair if there is none.
MessagePair MessageWrapper::GetNotReadMessage() const {
    MessagePair oldest;
    if (!_globalMessages) return oldest;
    for (int32_t i = 0; i < _globalMessages.Count(); ++i) {
        const auto& message = _globalMessages[i];
        if ((!oldest || message->Id < oldest.Message->Id) && !IsRead(*message)) oldest = {message, i};
    }
    return oldest;
}

/// Returns the global message to open if the player should see at most one unread message each day. This is the oldest
/// unread message, but only at the first sign-in of the day. Returns an empty pair for new players, who are below
/// `minLevel` or registered less than `daysAfterRegistration` days ago. If the player has read all messages,
/// ByMessage() chooses one.
MessagePair MessageWrapper::OnceADay(int32_t minLevel, int32_t daysAfterRegistration) const {
    const auto message = GetNotReadMessage();
    if (!message) return ByMessage();  // some messages also open after the player has read them
    const auto& stats = Owner().Stats();
    if (!stats.IsFirstSignInToday() || GameData().Account->Level < minLevel) return {};
    const TimeSpan sinceRegistration = AppModel::ServerTime().UtcNow() - stats.RegistrationTime();
    const int64_t fullDays = sinceRegistration.Ticks() / TimeSpan::TicksPerDay;
    const bool isNewPlayer = fullDays < daysAfterRegistration;
    return isNewPlayer ? MessagePair() : message;
}

void MessageWrapper::MarkGlobalMessageAsRead(int32_t globalMessageId) {
    const bool isNew = _readGlobalMessageIds.Add(globalMessageId);
    const auto& data = GameData().GlobalMessagesData;
    if (data && data->UnreadMessageIds) data->UnreadMessageIds.Remove(globalMessageId);
    if (isNew) OnMessagesChanged.Enqueue();
}

void MessageWrapper::ApplyReadGlobalMessages() {
    if (!_globalMessages) return;
    for (const auto& message : _globalMessages)
        if (_readGlobalMessageIds.Contains(message->Id)) MarkGlobalMessageAsRead(message->Id);
}

void MessageWrapper::UpdateServiceMessages(const List<Ref<GlobalMessage>>& messages) {
    if (messages.IsNullOrEmpty()) return;
    if (!_serviceMessages) _serviceMessages = List<Ref<GlobalMessage>>::New();
    _serviceMessages.AddRange(messages);
    OnServiceMessagesAdded.Enqueue();
}

VANTREL_REQUEST_FIELD(MessagesMarkAsReadIds,
    .Purge = [](UserEditGuard& user) { return user.Messages().PurgeReadMessages(); },
    .Undo = [](UserEditGuard& user, const List<int64_t>& ids) { user.Messages().UndoPurgeReadMessages(ids); },
    .UndoOnNewState = [](UserEditGuard& user, const List<int64_t>& ids) {
        auto& messages = user.Messages();
        const auto since = messages.PurgeReadMessages();  // the new state no longer counts these as unread
        messages.UndoPurgeReadMessages(ids);
        messages.ApplyReadMessages();
        if (since) messages.UndoPurgeReadMessages(since);
    },
    .Apply = [](UserEditGuard& user) { user.Messages().ApplyReadMessages(); })
VANTREL_REQUEST_FIELD(MessagesRemoveIds,
    .Purge = [](UserEditGuard& user) { return user.Messages().PurgeRemovedMessages(); },
    .Undo = [](UserEditGuard& user, const List<int64_t>& ids) { user.Messages().UndoPurgeRemovedMessages(ids); },
    .UndoOnNewState = [](UserEditGuard& user, const List<int64_t>& ids) {
        auto& messages = user.Messages();
        const auto since = messages.PurgeRemovedMessages();  // the new state no longer contains these messages
        messages.UndoPurgeRemovedMessages(ids);
        messages.ApplyDeletedMessages();
        if (since) messages.UndoPurgeRemovedMessages(since);
    },
    .Apply = [](UserEditGuard& user) { user.Messages().ApplyDeletedMessages(); })
VANTREL_REQUEST_FIELD(GlobalMessagesMarkAsReadIds,
    .Purge = [](UserEditGuard& user) { return user.Messages().PurgeReadGlobalMessages(); },
    .Undo = [](UserEditGuard& user, const List<int32_t>& ids) { user.Messages().UndoPurgeReadGlobalMessages(ids); },
    .Apply = [](UserEditGuard& user) { user.Messages().ApplyReadGlobalMessages(); })
VANTREL_REQUEST_FIELD(LastKnownMessageId,
    .Purge = [](UserEditGuard& user) { return user.Messages().LastKnownMessageId(); })
VANTREL_REQUEST_FIELD(DenyLowLevelUserSendMessage,
    .Purge = [](UserEditGuard& user) { return user.Messages().DenyLowLevelUserSendMessage(); })
VANTREL_REQUEST_FIELD(KnownServiceMessageIds,
    .Purge = [](UserEditGuard& user) { return user.Messages().GetServiceMessageIds(); })

VANTREL_RESPONSE_STEP(Messages, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
    if (dto->Messages || dto->MessagesCountByGroup)
        user.Messages().Update(user, dto->MessagesCountByGroup, dto->Messages);
    // The server's counts of unread messages still include messages that the player has read since the request was
    // sent. Mark these messages as read again, which lowers the counts.
    if (dto->MessagesCountByGroup) user.Messages().ApplyReadMessages();
})
VANTREL_RESPONSE_STEP(ServiceMessages, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
    user.Messages().UpdateServiceMessages(dto->ServiceGlobalMessages);
})

}
