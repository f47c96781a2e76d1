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

/// A global message, if there is one, with its place among all of them.
struct MessagePair {
    Ref<GlobalMessage> Message;
    int32_t Index = -1;

    explicit operator bool() const noexcept { return static_cast<bool>(Message); }
};

/// The player's mail, and the news that the server sends to everybody. What the player reads and removes changes here
/// at once; the server is told with the next request.
class MessageWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnMessagesAdded{"Messages.OnMessageAdded"};
    /// Messages, their counts or their marks.
    const UserEvent<> OnMessagesChanged{"Messages.OnMessagesChanged"};
    const UserEvent<> OnBlackListChanged{"Messages.OnBlackListChanged"};
    const UserEvent<> OnServiceMessagesAdded{"Messages.OnServiceMessagesAdded"};

    const MessagesRepository& Repository() { return Mail(); }
    /// Whether the server keeps the messages in a store of their own.
    static bool IsExternal();
    /// By which the server tells which messages are news; absent where they come with the player's state.
    std::optional<int64_t> LastKnownMessageId();
    /// Absent when there are none.
    const List<Ref<GlobalMessage>>& GlobalMessages() const noexcept { return _globalMessages; }
    const List<Ref<GlobalMessage>>& ServiceMessages() const noexcept { return _serviceMessages; }
    const List<int64_t>& BlackList() const;
    bool DenyLowLevelUserSendMessage() const;

    bool IsRead(const GlobalMessage& message) const;
    int32_t GetGlobalMessagesUnreadCount() const;
    List<int32_t> GetServiceMessageIds() const;

    /// The global message that opens by itself when the game starts.
    MessagePair GetShowingMessage() const;
    MessagePair ByMessage() const;
    MessagePair OnceADay(int32_t minLevel, int32_t daysAfterRegistration) const;
    MessagePair GetNotReadMessage() const;

    // What the server hasn't been told yet; absent when that is nothing. It counts as told from now on.
    List<int64_t> PurgeReadMessages();
    List<int64_t> PurgeRemovedMessages();
    List<int32_t> PurgeReadGlobalMessages();

    /// By the player, whether the server has been told or not: an answer that was on its way may still have it.
    bool WasRemoved(int64_t messageId) const { return _everRemovedMessageIds.Contains(messageId); }

    /// Notes what a battle report tells of other players and of cities.
    static void ProcessBattle(const Message& message);
    using EffectsByUserId = Dictionary<int64_t, List<Ref<LightEffectItem>>>;
    static void UpdateEffects(const EffectsByUserId& effects, DateTime now);

protected:
    UserMessageData& Data() const;
    /// Made when it is first asked for: sorting a grown player's mail has no place in the sign-in.
    MessagesRepository& Mail();

    List<Ref<GlobalMessage>> _globalMessages;
    List<Ref<GlobalMessage>> _serviceMessages;
    Ref<MessagesRepository> _repository;
    HashSet<int64_t> _readMessageIds = HashSet<int64_t>::New();
    HashSet<int64_t> _removedMessageIds = HashSet<int64_t>::New();
    HashSet<int64_t> _everRemovedMessageIds = HashSet<int64_t>::New();
    HashSet<int32_t> _readGlobalMessageIds = HashSet<int32_t>::New();
};

class MessageWrapper : public MessageWrapperReadonly {
public:
    using MessageWrapperReadonly::MessageWrapperReadonly;

    MessagesRepository& Repository() { return Mail(); }

    /// One that the player has sent.
    void AddMessage(const Ref<Message>& message);
    void RemoveMessage(int64_t messageId) { RemoveMessages({messageId}); }
    void RemoveMessages(const List<int64_t>& messageIds);
    void RemoveDialog(int64_t withUserId);
    void RemoveAllDialogs(const List<Ref<MessageDialog>>& dialogs);

    void MarkMessageAsRead(int64_t messageId);
    /// `force` also counts one that is marked already.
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

    // The server wasn't told after all.
    void UndoPurgeReadMessages(const List<int64_t>& messageIds);
    void UndoPurgeRemovedMessages(const List<int64_t>& messageIds);
    void UndoPurgeReadGlobalMessages(const List<int32_t>& messageIds);
    // Lay over a state that just came what the server hasn't been told yet.
    void ApplyReadMessages();
    void ApplyDeletedMessages();
    void ApplyReadGlobalMessages();

    /// What a new message from the server brings with it.
    void OnReceived(UserEditGuard& user, const Ref<Message>& message);
    /// Mail came with the player's state, or with any answer. Each may be absent.
    void Update(UserEditGuard& user, const List<Ref<GroupCounter>>& counters, const List<Ref<Message>>& messages);

private:
    bool RemoveMessagesImpl(const List<int64_t>& messageIds);
    bool MarkMessageAsReadImpl(Message& message, bool force);
    bool MarkDialogAsReadImpl(const Ref<MessageDialog>& dialog);
};

}
