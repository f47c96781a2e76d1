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

/// The player's mail, for one sign-in. Asked under a read guard, changed under the edit guard. Where the server keeps
/// it decides which class it is.
class MessagesRepository : public Object {
public:
    /// Absent when there is none.
    Ref<Message> GetMessage(int64_t id) const { return _messages.GetValueOrDefault(id); }
    /// Never absent.
    virtual List<Ref<Message>> Messages() const { return _messages.Values(); }
    Ref<MessageDialog> GetDialog(int64_t userId) const;
    List<Ref<MessageDialog>> Dialogs() const;

    virtual List<Ref<Message>> GetReports(AdviserTypeId adviserType) const;
    /// One group after the other.
    List<Ref<Message>> GetReports(const List<AdviserTypeId>& adviserTypes) const;
    virtual int32_t GetReportsCount(AdviserTypeId adviserType) const = 0;
    virtual int32_t GetUnreadReportsCount(AdviserTypeId adviserType) const = 0;
    int32_t GetUnreadReportsCount(const List<AdviserTypeId>& adviserTypes) const;
    /// What the badge of the conversations shows.
    virtual int32_t GetUnreadDialogsCount() const = 0;

    // Whether it has been fetched from the server since the sign-in.
    virtual bool IsConversationsRequested() const { return true; }
    virtual bool IsConversationRequested(int64_t userId) const { return true; }
    virtual bool IsReportsRequested(AdviserTypeId adviserType) const { return true; }
    virtual void SetConversationsRequested() {}
    virtual void SetConversationRequested(int64_t userId) {}
    virtual void SetReportsRequested(AdviserTypeId adviserType) {}

    /// Tells the server which messages are news; absent where it doesn't need that.
    virtual std::optional<int64_t> LastKnownMessageId() const { return std::nullopt; }

    void Add(const Ref<Message>& message, bool updateCounters);
    /// Gives the ids of those it had; the others are logged.
    List<int64_t> Remove(const List<int64_t>& messageIds);
    /// The message was marked just now.
    virtual void MarkAsRead(const Message& message) {}
    /// Its conversation, if it is in one, counts anew.
    void UpdateCounters(const Message& message);
    /// Takes over what came with the player's state, or with any answer; each may be absent.
    virtual void Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters,
                        const List<Ref<Message>>& messages) = 0;
    /// Takes over what was fetched.
    virtual void Set(UserEditGuard& user, const List<Ref<Message>>& messages) {}

protected:
    MessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs);

    AdviserTypeId GetGroupId(const Message& message) const;
    UserMessageData& MessageData() const;
    // What is known here: by id, by group and in conversations, always in all of these. The player's state isn't
    // touched.

    void Index(const Ref<Message>& message);
    void Forget(const Dictionary<int64_t, Ref<Message>>& messages);
    void ClearIndex();

    virtual void OnAdd(const Ref<Message>& message, bool updateCounters) = 0;
    virtual void OnRemove(const Dictionary<int64_t, Ref<Message>>& messages) = 0;

    const Ref<User> _user;
    const Ref<MessageDialogs> _dialogs;
    Dictionary<int64_t, Ref<Message>> _messages = Dictionary<int64_t, Ref<Message>>::New();
    mutable Dictionary<AdviserTypeId, List<Ref<Message>>> _messagesByGroup =
        Dictionary<AdviserTypeId, List<Ref<Message>>>::New();
};

/// All messages are in the player's state.
class UserMessagesRepository : public MessagesRepository {
public:
    UserMessagesRepository(Ref<User> user, Ref<MessageDialogs> dialogs);

    List<Ref<Message>> Messages() const override;
    /// The newest first.
    List<Ref<Message>> GetReports(AdviserTypeId adviserType) const override;
    using MessagesRepository::GetReports;
    int32_t GetReportsCount(AdviserTypeId adviserType) const override;
    int32_t GetUnreadReportsCount(AdviserTypeId adviserType) const override;
    using MessagesRepository::GetUnreadReportsCount;
    /// Conversations, not messages.
    int32_t GetUnreadDialogsCount() const override;

    void Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters,
                const List<Ref<Message>>& messages) override;

private:
    void Fill();
    void OnAdd(const Ref<Message>& message, bool updateCounters) override;
    void OnRemove(const Dictionary<int64_t, Ref<Message>>& messages) override;
};

/// The server keeps the messages in a store of their own. The player's state has only their counts; new ones come with
/// any answer, old ones when they are asked for.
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
    /// Takes over what has changed of a known message. False for a new one, which can be added then. The answer may be
    /// older than what the player has read and removed since.
    bool Merge(UserEditGuard& user, const Ref<Message>& message);
    /// Drops the oldest ones of each group that has more than the server counts.
    void Shrink(const List<Ref<GroupCounter>>& counters);

    HashSet<int64_t> _requestedUserConversations = HashSet<int64_t>::New();
    HashSet<AdviserTypeId> _requestedReports = HashSet<AdviserTypeId>::New();
    HashSet<int64_t> _removed = HashSet<int64_t>::New();
    bool _conversationsRequested = false;
    int64_t _lastKnownMessageId;
};

}
