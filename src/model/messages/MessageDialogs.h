#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class IMessageTraits;
class Message;
class MessageBody;
class MessageDialog;

/// The player's conversations. Each contains the letters between the player and one other player.
/// `MobileMessageDialogs` decides which letters belong to a conversation.
class MessageDialogs : public Object {
public:
    const Ref<IMessageTraits> Traits;

    List<Ref<MessageDialog>> Dialogs() const { return _dialogs.Values(); }
    Ref<MessageDialog> Get(int64_t userId) const { return _dialogs.GetValueOrDefault(userId); }
    /// Returns the conversation that contains the message. Returns null if the message is in no conversation, for
    /// example because it is a battle report.
    Ref<MessageDialog> GetDialog(const Message& message) const { return Get(GetUserId(message)); }

    void TryAddDialog(const Ref<Message>& message);
    /// Removes the message from its conversation. Deletes the conversation if it has no messages left.
    void TryRemoveDialog(const Message& message);
    void Clear() { _dialogs.Clear(); }

protected:
    static constexpr int64_t Nobody = -1;

    explicit MessageDialogs(Ref<IMessageTraits> traits) : Traits(std::move(traits)) {}

    /// Returns the id of the other player in whose conversation the letter appears, or `Nobody` if it appears in none.
    /// `from` is the sender and `to` is the receiver. Each is `Nobody` if the letter doesn't name one.
    virtual int64_t GetUserId(const MessageBody& letter, int64_t from, int64_t to) const = 0;

private:
    int64_t GetUserId(const Message& message) const;

    Dictionary<int64_t, Ref<MessageDialog>> _dialogs = Dictionary<int64_t, Ref<MessageDialog>>::New();
};

class MobileMessageDialogs : public MessageDialogs {
public:
    MobileMessageDialogs();

protected:
    int64_t GetUserId(const MessageBody& letter, int64_t from, int64_t to) const override;
};

}
