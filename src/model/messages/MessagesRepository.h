#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "base/Object.h"

namespace vantrel {

class GroupCounter;
class Message;
class MessageDialog;
class MessageDialogs;
class User;
class UserEditGuard;
class UserMessageData;
enum class AdviserTypeId : int32_t;

/// The player's mail, from sign-in to sign-out. Read it only under a `UserReadGuard`, and change it only under a
/// `UserEditGuard`. The server stores the mail either in the player's state or separately. Each case has its own
/// subclass.
class MessagesRepository : public Object {
public:
    /// Returns the message with this id, or null if there is none.
    Ref<Message> GetMessage(int64_t id) const { return _messages.GetValueOrDefault(id); }
    /// Returns all messages of the player. Never null.
    virtual List<Ref<Message>> Messages() const { return _messages.Values(); }
    Ref<MessageDialog> GetDialog(int64_t userId) const;
    List<Ref<MessageDialog>> Dialogs() const;

    virtual List<Ref<Message>> GetReports(AdviserTypeId adviserType) const;
    /// Returns the reports of several groups, one group after the other.
    List<Ref<Message>> GetReports(const List<AdviserTypeId>& adviserTypes) const;
    virtual int32_t GetReportsCount(AdviserTypeId adviserType) const = 0;
    virtual int32_t GetUnreadReportsCount(AdviserTypeId adviserType) const = 0;
    int32_t GetUnreadReportsCount(const List<AdviserTypeId>& adviserTypes) const;
    /// Returns the number that the mail screen shows beside the tab with the conversations. `UserMessagesRepository`
    /// returns the number of conversations with unread letters. `ExternalMessagesRepository` returns the number of
    /// unread letters, because the client may not have loaded the conversations yet.
    virtual int32_t GetUnreadDialogsCount() const = 0;

    // Return true if the client already has this part of the mail. If not, a screen must request it from the server
    // first. `UserMessagesRepository` always returns true, because the player's state contains the whole mail.
    virtual bool IsConversationsRequested() const { return true; }
    virtual bool IsConversationRequested(int64_t userId) const { return true; }
    virtual bool IsReportsRequested(AdviserTypeId adviserType) const { return true; }
    virtual void SetConversationsRequested() {}
    virtual void SetConversationRequested(int64_t userId) {}
    virtual void SetReportsRequested(AdviserTypeId adviserType) {}

    /// Returns the id of the newest message that the client has, so that the server sends only newer messages. Returns
    /// an empty value if the server doesn't need the id.
    virtual std::optional<int64_t> LastKnownMessageId() const { return std::nullopt; }

    void Add(const Ref<Message>& message, bool updateCounters);
    /// Removes messages and returns their ids. Unknown ids are logged and left out.
    List<int64_t> Remove(const List<int64_t>& messageIds);
    /// Call this after a message was marked as read. `ExternalMessagesRepository` then lowers the number of unread
    /// messages. `UserMessagesRepository` stores no such number, so it does nothing.
    virtual void MarkAsRead(const Message& message) {}
    /// Updates the number of unread letters in the conversation that contains the message. Does nothing if no
    /// conversation contains it.
    void UpdateCounters(const Message& message);
    /// Stores new messages and the new number of messages in each group. The server can add both to any response. A
    /// list is null if the response doesn't contain it.
    virtual void Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters,
                        const List<Ref<Message>>& messages) = 0;
    /// Adds older messages that a screen has requested from the server. Unlike Update(), doesn't announce them to the
    /// player.
    virtual void Set(UserEditGuard& user, const List<Ref<Message>>& messages) {}

protected:
    MessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs);

    AdviserTypeId GetGroupId(const Message& message) const;
    UserMessageData& MessageData() const;
    // This repository has three indexes of the messages: by id, by group and by conversation. Index(),
    // RemoveFromIndex() and ClearIndex() change only the indexes, not the player's state.
    void Index(const Ref<Message>& message);
    void RemoveFromIndex(const Dictionary<int64_t, Ref<Message>>& messages);
    void ClearIndex();

    virtual void OnAdd(const Ref<Message>& message, bool updateCounters) = 0;
    virtual void OnRemove(const Dictionary<int64_t, Ref<Message>>& messages) = 0;

    const Ref<User> _user;
    const Ref<MessageDialogs> _dialogs;
    Dictionary<int64_t, Ref<Message>> _messages = Dictionary<int64_t, Ref<Message>>::New();
    mutable Dictionary<AdviserTypeId, List<Ref<Message>>> _messagesByGroup =
        Dictionary<AdviserTypeId, List<Ref<Message>>>::New();
};

/// The repository that is used if all messages are part of the player's state.
class UserMessagesRepository : public MessagesRepository {
public:
    UserMessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs);

    List<Ref<Message>> Messages() const override;
    /// Returns the reports of one group, the newest first.
    List<Ref<Message>> GetReports(AdviserTypeId adviserType) const override;
    using MessagesRepository::GetReports;
    int32_t GetReportsCount(AdviserTypeId adviserType) const override;
    int32_t GetUnreadReportsCount(AdviserTypeId adviserType) const override;
    using MessagesRepository::GetUnreadReportsCount;
    /// Returns the number of conversations with unread letters, not the number of letters.
    int32_t GetUnreadDialogsCount() const override;

    void Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters,
                const List<Ref<Message>>& messages) override;

private:
    void Fill();
    void OnAdd(const Ref<Message>& message, bool updateCounters) override;
    void OnRemove(const Dictionary<int64_t, Ref<Message>>& messages) override;
};

/// The repository that is used if the server stores messages outside the player's state. The state then contains only
/// the number of messages in each group. The server adds new messages to its next response. The client requests older
/// messages when a screen needs them.
class ExternalMessagesRepository : public MessagesRepository {
public:
    ExternalMessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs);

    int32_t GetReportsCount(AdviserTypeId adviserType) const override;
    int32_t GetUnreadReportsCount(AdviserTypeId adviserType) const override;
    using MessagesRepository::GetUnreadReportsCount;
    int32_t GetUnreadDialogsCount() const override;

    bool IsConversationsRequested() const override { return _conversationsRequested; }
    bool IsConversationRequested(int64_t userId) const override;
    bool IsReportsRequested(AdviserTypeId adviserType) const override;
    void SetConversationsRequested() override { _conversationsRequested = true; }
    void SetConversationRequested(int64_t userId) override;
    void SetReportsRequested(AdviserTypeId adviserType) override;

    std::optional<int64_t> LastKnownMessageId() const override { return _lastKnownMessageId; }

    void MarkAsRead(const Message& message) override;
    void Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters,
                const List<Ref<Message>>& messages) override;
    void Set(UserEditGuard& user, const List<Ref<Message>>& messages) override;

private:
    void OnAdd(const Ref<Message>& message, bool updateCounters) override;
    void OnRemove(const Dictionary<int64_t, Ref<Message>>& messages) override;
    Ref<GroupCounter> Counter(AdviserTypeId group) const;
    /// Updates a message that the client already has. Returns false if the message is new, so that the caller can add
    /// it. The server may not know the player's last actions yet. So a message that the player has removed isn't added
    /// again, and a message that the player has read stays read.
    bool TryUpdateKnown(UserEditGuard& user, const Ref<Message>& message);
    /// The server deletes old messages without reporting their ids. So removes the oldest messages of each group until
    /// the group has no more messages than the server has counted.
    void Shrink(const List<Ref<GroupCounter>>& counters);

    HashSet<int64_t> _requestedUserConversations = HashSet<int64_t>::New();
    HashSet<AdviserTypeId> _requestedReports = HashSet<AdviserTypeId>::New();
    HashSet<int64_t> _removed = HashSet<int64_t>::New();
    bool _conversationsRequested = false;
    int64_t _lastKnownMessageId;
};

}
