/*
 * Keeps the player's messages in three indexes, by id, by conversation and by group, and answers
 * queries about them. Add() and Remove() change the indexes first and then call OnAdd() or
 * OnRemove(), where each derived class updates its own records. UserMessagesRepository relies on
 * the list in the player's state: it counts by walking lists, and Update() rebuilds the indexes.
 * ExternalMessagesRepository can hold just a part of the messages, so it reads counts from
 * GroupCounter objects and adjusts them between responses. Its Update() and Set() pass messages
 * through TryUpdateKnown() before adding them.
 */
#include "model/messages/MessagesRepository.h"

#include <algorithm>

#include "base/GetOrCreate.h"
#include "core/LogManager.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageDialogs.h"
#include "model/messages/MessageTraits.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/UserMessageData.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"

namespace vantrel {

static constinit Logger Log("MessagesRepository");

static int64_t IdOf(const Ref<Message>& message) { return message->Header->Id; }
static bool IsUnread(const Ref<Message>& message) { return !message->Header->IsRead; }

MessagesRepository::MessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs)
    : _user(std::move(user)), _dialogs(std::move(dialogs)) {}

AdviserTypeId MessagesRepository::GetGroupId(const Message& message) const {
    return _dialogs->Traits->GetGroupId(message);
}
// Creates the data on first use, so callers don't have to check for null. The lists inside it can
// still be null.
UserMessageData& MessagesRepository::MessageData() const {
    auto& data = _user->GameData->MessageData;
    if (!data) data = New<UserMessageData>();
    return *data;
}

Ref<MessageDialog> MessagesRepository::GetDialog(int64_t userId) const { return _dialogs->Get(userId); }
List<Ref<MessageDialog>> MessagesRepository::Dialogs() const { return _dialogs->Dialogs(); }

// Returns the stored list itself, not a copy. Index() relies on this to add messages, so callers
// that want another order must clone the list first.
List<Ref<Message>> MessagesRepository::GetReports(AdviserTypeId adviserType) const {
    return GetOrCreate(_messagesByGroup, adviserType);
}
List<Ref<Message>> MessagesRepository::GetReports(const List<AdviserTypeId>& adviserTypes) const {
    // The groups follow each other in the order of `adviserTypes`. Messages of different groups
    // aren't sorted together.
    return adviserTypes.SelectMany([&](AdviserTypeId type) { return GetReports(type); });
}
int32_t MessagesRepository::GetUnreadReportsCount(const List<AdviserTypeId>& adviserTypes) const {
    return adviserTypes.Sum([&](AdviserTypeId type) { return GetUnreadReportsCount(type); });
}

// The id must be new. For a known id, the index by id would keep the old message, but the list of
// the group would get a second entry.
void MessagesRepository::Add(const Ref<Message>& message, bool updateCounters) {
    Index(message);
    OnAdd(message, updateCounters);
}

List<int64_t> MessagesRepository::Remove(const List<int64_t>& messageIds) {
    auto removedMessages = Dictionary<int64_t, Ref<Message>>::New();
    for (const int64_t id : messageIds) {
        const auto message = GetMessage(id);
        if (!message) {
            Log.ErrorFormat("TryRemoveDialog: message not found\n{0}", id);
            continue;
        }
        // The dictionary keeps each message alive for OnRemove() after it has left the indexes. An
        // id that occurs twice is handled once, so counts aren't lowered twice.
        removedMessages.TryAdd(id, message);
    }
    RemoveFromIndex(removedMessages);
    OnRemove(removedMessages);
    return removedMessages.Keys();
}

void MessagesRepository::UpdateCounters(const Message& message) {
    if (const auto dialog = _dialogs->GetDialog(message)) dialog->UpdateCounters();
}

void MessagesRepository::Index(const Ref<Message>& message) {
    _dialogs->TryAddDialog(message);
    _messages.TryAdd(IdOf(message), message);
    // The qualified call is needed, because UserMessagesRepository::GetReports() returns a
    // reversed copy, and a message added to that copy would be lost.
    MessagesRepository::GetReports(GetGroupId(*message)).Add(message);
}

void MessagesRepository::ClearIndex() {
    _dialogs->Clear();
    _messages.Clear();
    _messagesByGroup.Clear();
}

/// Removes the messages from all indexes of this repository: by id, by conversation and by group. Doesn't remove them
/// from the player's state.
void MessagesRepository::RemoveFromIndex(const Dictionary<int64_t, Ref<Message>>& messages) {
    if (messages.Count() == 0) return;
    for (const auto& [id, message] : messages) {
        _dialogs->TryRemoveDialog(*message);
        _messages.Remove(id);
    }
    // Lists are filtered in place with a lookup by id, so this takes one pass over the messages of
    // all groups, however many are removed. The early return above avoids that pass when there is
    // nothing to remove.
    for (auto& [group, reports] : _messagesByGroup)
        reports.RemoveAll([&](const auto& message) { return messages.ContainsKey(IdOf(message)); });
}

// Messages that are part of the player's state

UserMessagesRepository::UserMessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs)
    : MessagesRepository(std::move(user), std::move(dialogs)) {
    if (const auto& messages = MessageData().Messages)
        for (const auto& message : messages) message->CensorText();
    Fill();
}

void UserMessagesRepository::Fill() {
    if (const auto& messages = MessageData().Messages)
        for (const auto& message : messages) Index(message);
}

List<Ref<Message>> UserMessagesRepository::Messages() const {
    const auto& messages = MessageData().Messages;
    // The empty list isn't stored in the player's state, so messages added to it don't become part
    // of the mail.
    return messages ? messages : List<Ref<Message>>::New();
}

List<Ref<Message>> UserMessagesRepository::GetReports(AdviserTypeId adviserType) const {
    // Clone before reversing. Otherwise each call would flip the order of the index itself, and
    // later messages would be appended at the wrong end.
    auto reports = MessagesRepository::GetReports(adviserType).Clone();
    reports.Reverse();
    return reports;
}
int32_t UserMessagesRepository::GetReportsCount(AdviserTypeId adviserType) const {
    return MessagesRepository::GetReports(adviserType).Count();
}
int32_t UserMessagesRepository::GetUnreadReportsCount(AdviserTypeId adviserType) const {
    return MessagesRepository::GetReports(adviserType).Count(IsUnread);
}
int32_t UserMessagesRepository::GetUnreadDialogsCount() const {
    return Dialogs().Count([](const auto& dialog) { return dialog->UnreadCount() > 0; });
}

void UserMessagesRepository::Update(UserEditGuard&, const List<Ref<GroupCounter>>&, const List<Ref<Message>>&) {
    // Clear first, because Fill() appends to the lists of the groups and would otherwise enter
    // each message twice. The parameters aren't needed, as everything is read from the player's
    // state.
    ClearIndex();
    Fill();
}

// The flag has no effect here, because the counts are computed from the lists at each call.
void UserMessagesRepository::OnAdd(const Ref<Message>& message, bool) {
    auto& messages = MessageData().Messages;
    if (!messages) messages = List<Ref<Message>>::New();
    messages.Add(message);
}

void UserMessagesRepository::OnRemove(const Dictionary<int64_t, Ref<Message>>& removed) {
    if (auto& messages = MessageData().Messages)
        messages.RemoveAll([&](const auto& message) { return removed.ContainsKey(IdOf(message)); });
}

// Messages that the server stores separately

static Ref<GroupCounter> FindCounter(const List<Ref<GroupCounter>>& counters, AdviserTypeId group) {
    // The list is null as long as no counts have been stored. Callers treat this like a group
    // without a counter.
    if (!counters) return nullptr;
    return counters.FirstOrDefault(
        [&](const auto& counter) { return counter->GroupId == static_cast<int32_t>(group); });
}

// The base class is initialized first, so MessageData() can already use the player here. If
// NextMessageId is 101, the newest known id starts at 100.
ExternalMessagesRepository::ExternalMessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs)
    : MessagesRepository(std::move(user), std::move(dialogs)), _lastKnownMessageId(MessageData().NextMessageId - 1) {}

Ref<GroupCounter> ExternalMessagesRepository::Counter(AdviserTypeId group) const {
    return FindCounter(MessageData().MessagesCountByGroup, group);
}

int32_t ExternalMessagesRepository::GetReportsCount(AdviserTypeId adviserType) const {
    const auto counter = Counter(adviserType);
    return counter ? counter->Count : 0;
}
int32_t ExternalMessagesRepository::GetUnreadReportsCount(AdviserTypeId adviserType) const {
    const auto counter = Counter(adviserType);
    return counter ? counter->UnreadCount : 0;
}
int32_t ExternalMessagesRepository::GetUnreadDialogsCount() const {
    // The number comes from the counter of the group None, not from the conversations in memory,
    // which may be incomplete.
    return GetUnreadReportsCount(AdviserTypeId::None);
}

/// Raises the counts of the group to which a new message belongs. Does nothing if `updateCounters` is false, because
/// the server's counts already include the message then.
void ExternalMessagesRepository::OnAdd(const Ref<Message>& message, bool updateCounters) {
    if (!updateCounters) return;
    const auto group = GetGroupId(*message);
    auto counter = Counter(group);
    // A group has no counter until the server sends one or its first message arrives here. The new
    // counter goes into the player's state, so that Counter() finds it next time.
    if (!counter) {
        counter = New<GroupCounter>();
        counter->GroupId = static_cast<int32_t>(group);
        auto& counters = MessageData().MessagesCountByGroup;
        if (!counters) counters = List<Ref<GroupCounter>>::New();
        counters.Add(counter);
    }
    ++counter->Count;
    ++counter->UnreadCount;
}

/// Lowers the counts of the groups from which messages were removed. Also stores the ids of the messages, because an
/// older answer of the server may still contain them.
void ExternalMessagesRepository::OnRemove(const Dictionary<int64_t, Ref<Message>>& removed) {
    for (const auto& [id, message] : removed) {
        // Store the id before looking for the counter, so that it is remembered even if the group
        // has none.
        _removed.Add(id);
        const auto counter = Counter(GetGroupId(*message));
        if (!counter) continue;
        --counter->Count;
        // Only unread messages lower the second number. With 10 messages, 3 of them unread,
        // removing a read one and an unread one leaves 8 and 2.
        if (IsUnread(message)) --counter->UnreadCount;
    }
}

/// Call this after the player has read the message. Lowers the number of unread messages in its group.
void ExternalMessagesRepository::MarkAsRead(const Message& message) {
    if (!GetMessage(message.Header->Id)) return;  // the message isn't counted any more
    const auto group = GetGroupId(message);
    // The read flag isn't checked here, so a second call for the same message would lower the
    // number again.
    if (const auto counter = Counter(group))
        --counter->UnreadCount;
    else  // don't log the text, because logs are sent to the developers and letters are private
        Log.ErrorFormat("MarkAsRead: Counter not found\nGroupId = {0}\nMessage = {1}", static_cast<int32_t>(group),
                        message.Header->Id);
}

/// Also replaces swear words in the message, even if it is new.
bool ExternalMessagesRepository::TryUpdateKnown(UserEditGuard& user, const Ref<Message>& message) {
    // Do this before the checks below, so that removed and known messages also count as received.
    _lastKnownMessageId = std::max(_lastKnownMessageId, IdOf(message));
    // The player has removed this message. Return true, so that the caller doesn't add it again.
    if (_removed.Contains(IdOf(message))) return true;
    const auto knownMessage = GetMessage(IdOf(message));
    if (!knownMessage) {
        message->CensorText();
        return false;
    }
    // The known object is changed in place, because all indexes refer to it. The conversation must
    // then recount, since the read flag may have changed.
    knownMessage->Update(user, message);
    UpdateCounters(*knownMessage);
    return true;
}

/// Stores the new messages and the new counts of the groups. Each parameter is null if the server hasn't sent it.
void ExternalMessagesRepository::Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters,
                                        const List<Ref<Message>>& messages) {
    // Handle messages before counts. Shrink() compares the new counts with the lists, so the new
    // messages must already be in them.
    if (messages) {
        for (const auto& message : messages) {
            if (TryUpdateKnown(user, message)) continue;
            const bool updateCounters = !counters;  // new counts already include the message
            Add(message, updateCounters);
            // Only messages that were added get here, so a repeated response doesn't process the
            // same message twice.
            user.Messages().OnReceived(user, message);
        }
    }
    if (counters) {
        MessageData().MessagesCountByGroup = counters;
        Shrink(counters);
    }
    // Only null means that nothing was sent. An empty list still raises the events.
    if (!messages && !counters) return;
    user.Messages().OnMessagesAdded.Enqueue();
    user.Messages().OnMessagesChanged.Enqueue();
}

// Adds messages without calling OnReceived() or changing counts, unlike Update(). It therefore
// suits messages that the counts already include and that need no notification.
void ExternalMessagesRepository::Set(UserEditGuard& user, const List<Ref<Message>>& messages) {
    if (!messages) return;
    for (const auto& message : messages)
        if (!TryUpdateKnown(user, message)) Add(message, /*updateCounters=*/false);
    user.Messages().OnMessagesChanged.Enqueue();
}

// Drops the oldest messages of each group that has more messages in memory than its counter
// states. If a group holds 52 messages and the counter says 50, the two with the lowest ids go.
// Groups without a counter stay as they are.
void ExternalMessagesRepository::Shrink(const List<Ref<GroupCounter>>& counters) {
    auto surplusMessages = Dictionary<int64_t, Ref<Message>>::New();
    for (const auto& [group, messages] : _messagesByGroup) {
        const auto counter = FindCounter(counters, group);
        if (!counter || messages.Count() <= counter->Count) continue;
        for (const auto& message : messages.OrderBy(IdOf).Take(messages.Count() - counter->Count))
            surplusMessages.Set(IdOf(message), message);
    }
    // Remove() would be wrong here: OnRemove() would lower the counts that have just arrived, and
    // would store the ids as removed by the player. The call comes after the loop, because it
    // changes the lists that the loop walks through.
    RemoveFromIndex(surplusMessages);
}

// Update() and Set() don't set this mark, so messages of a conversation can be in memory although
// it counts as not requested.
bool ExternalMessagesRepository::IsConversationRequested(int64_t userId) const {
    return _requestedUserConversations.Contains(userId);
}
bool ExternalMessagesRepository::IsReportsRequested(AdviserTypeId adviserType) const {
    return _requestedReports.Contains(adviserType);
}
void ExternalMessagesRepository::SetConversationRequested(int64_t userId) { _requestedUserConversations.Add(userId); }
void ExternalMessagesRepository::SetReportsRequested(AdviserTypeId adviserType) { _requestedReports.Add(adviserType); }

}
