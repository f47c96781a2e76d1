#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GlobalMessage;
class GroupCounter;
class LightEffectItem;
class Message;
class MessageDialog;
class MessagesRepository;
class UserEditGuard;
class UserMessageData;

/// A global message and its index in the list of all global messages. The message can be null.
struct MessagePair {
    Ref<GlobalMessage> Message;
    int32_t Index = -1;

    explicit operator bool() const noexcept { return static_cast<bool>(Message); }
};

/// Gives access to the player's mail, and to the news that the server sends to everybody. Also stores the ids of
/// messages that the player has read or removed, until a request has sent them to the server.
class MessageWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnMessagesAdded{"Messages.OnMessageAdded"};
    /// Raised when messages, their counts or their read flags have changed.
    const UserEvent<> OnMessagesChanged{"Messages.OnMessagesChanged"};
    const UserEvent<> OnBlackListChanged{"Messages.OnBlackListChanged"};
    const UserEvent<> OnServiceMessagesAdded{"Messages.OnServiceMessagesAdded"};

    const MessagesRepository& Repository() const { return Mail(); }
    MessagesRepository& Repository() { return Mail(); }
    /// Returns true if the server stores messages separately from the player's state.
    static bool IsExternal();
    /// Returns the id of the newest message that the client has. The client sends this id to the server, which then
    /// returns only newer messages. Returns an empty value if messages are part of the player's state.
    std::optional<int64_t> LastKnownMessageId() const;
    // Return messages that the server sends to everybody, or null if there are none. Service messages announce
    // maintenance of the server. Global messages are all others, for example news.
    const List<Ref<GlobalMessage>>& GlobalMessages() const noexcept { return _globalMessages; }
    const List<Ref<GlobalMessage>>& ServiceMessages() const noexcept { return _serviceMessages; }
    const List<int64_t>& BlackList() const;
    bool DenyLowLevelUserSendMessage() const;

    bool IsRead(const GlobalMessage& message) const;
    int32_t GetGlobalMessagesUnreadCount() const;
    List<int32_t> GetServiceMessageIds() const;

    /// Returns the global message that opens automatically when the game starts. The result is empty if none should
    /// open.
    MessagePair GetShowingMessage() const;
    MessagePair ByMessage() const;
    MessagePair OnceADay(int32_t minLevel, int32_t daysAfterRegistration) const;
    MessagePair GetNotReadMessage() const;

    // Return the ids of messages that the player has read or removed since the last request, or null if there are none.
    // Also forget these ids, so that only one request sends them.
    List<int64_t> PurgeReadMessages();
    List<int64_t> PurgeRemovedMessages();
    List<int32_t> PurgeReadGlobalMessages();

    /// Returns true if the player has removed the message. Check this for messages from the server, because an older
    /// response may still contain the message.
    bool WasRemoved(int64_t messageId) const { return _everRemovedMessageIds.Contains(messageId); }

    /// Updates the public data of players and cities with the results of a battle report.
    static void ProcessBattle(const Message& message);
    using EffectsByUserId = Dictionary<int64_t, List<Ref<LightEffectItem>>>;
    static void UpdateEffects(const EffectsByUserId& effects, DateTime now);

    /// Adds a letter to the player's mail, for example one that the player has just sent.
    void AddMessage(const Ref<Message>& message);
    void RemoveMessage(int64_t messageId) { RemoveMessages({messageId}); }
    void RemoveMessages(const List<int64_t>& messageIds);
    void RemoveDialog(int64_t withUserId);
    void RemoveAllDialogs(const List<Ref<MessageDialog>>& dialogs);

    void MarkMessageAsRead(int64_t messageId);
    /// Marks a message as read, and lowers the number of unread messages. Does nothing if the message is already
    /// marked, unless `force` is true. ApplyReadMessages() sets `force` after the server has sent new numbers, because
    /// these may still count the message as unread.
    void MarkMessageAsRead(const Ref<Message>& message, bool force);
    void MarkMessagesAsRead(const List<int64_t>& messageIds);
    void MarkDialogAsRead(int64_t withUserId);
    void MarkAllDialogsAsRead(const List<Ref<MessageDialog>>& dialogs);
    void MarkGlobalMessageAsRead(int32_t globalMessageId);

    void AddToBlackList(int64_t userId);
    void RemoveFromBlackList(int64_t userId);
    void SetDenyLowLevelUserSendMessage(bool value);

    void SetGlobalMessages(const List<Ref<GlobalMessage>>& messages) { _globalMessages = messages; }
    void UpdateServiceMessages(const List<Ref<GlobalMessage>>& messages);

    // Call these functions if the request with these ids has failed. The next request then sends the ids again.
    void UndoPurgeReadMessages(const List<int64_t>& messageIds);
    void UndoPurgeRemovedMessages(const List<int64_t>& messageIds);
    void UndoPurgeReadGlobalMessages(const List<int32_t>& messageIds);
    // Call these functions after the server has sent a new state. The state can still contain messages as unread that
    // the player has read, and messages that the player has removed. The functions repeat these changes.
    void ApplyReadMessages();
    void ApplyDeletedMessages();
    void ApplyReadGlobalMessages();

    /// Processes a new message from the server: creates notifications and applies battle results.
    void OnReceived(UserEditGuard& user, const Ref<Message>& message);
    /// Updates the mail with the new messages, and the numbers of messages in each group, from a response. A list is
    /// null if the response doesn't contain it.
    void Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters, const List<Ref<Message>>& messages);

private:
    UserMessageData& Data() const;
    /// Returns the player's mail. The repository is created only at the first call, because this takes long for players
    /// with a lot of mail and would delay the sign-in.
    MessagesRepository& Mail() const;
    bool RemoveMessagesImpl(const List<int64_t>& messageIds);
    bool MarkMessageAsReadImpl(Message& message, bool force);
    bool MarkDialogAsReadImpl(const Ref<MessageDialog>& dialog);

    List<Ref<GlobalMessage>> _globalMessages;
    List<Ref<GlobalMessage>> _serviceMessages;
    mutable Ref<MessagesRepository> _repository;
    HashSet<int64_t> _readMessageIds = HashSet<int64_t>::New();
    HashSet<int64_t> _removedMessageIds = HashSet<int64_t>::New();
    HashSet<int64_t> _everRemovedMessageIds = HashSet<int64_t>::New();
    HashSet<int32_t> _readGlobalMessageIds = HashSet<int32_t>::New();
};

}
