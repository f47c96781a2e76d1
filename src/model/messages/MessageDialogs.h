#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class IMessageTraits;
class Message;
class MessageBody;
class MessageDialog;

/// The player's letters, grouped by the other player. `MobileMessageDialogs` contains only letters between players.
/// `SocialMessageDialogs` also contains messages from the server. The service locator chooses one of them.
class MessageDialogs : public Object {
public:
    const Ref<IMessageTraits> Traits;

    List<Ref<MessageDialog>> Dialogs() const { return _dialogs.Values(); }
    Ref<MessageDialog> Get(int64_t userId) const { return _dialogs.GetValueOrDefault(userId); }
    /// Returns the conversation that contains the message. Returns null for a report or if there is no such
    /// conversation.
    Ref<MessageDialog> GetDialog(const Message& message) const { return Get(GetUserId(message)); }

    void TryAddDialog(const Ref<Message>& message);
    /// Removes the message from its conversation. Deletes the conversation if it has no messages left.
    void TryRemoveDialog(const Message& message);
    void Clear() { _dialogs.Clear(); }

protected:
    static constexpr int64_t Nobody = -1;

    explicit MessageDialogs(Ref<IMessageTraits> traits) : Traits(std::move(traits)) {}

    /// Returns the id of the other player, or `Nobody` if the letter belongs to no conversation. `from` and `to` can be
    /// `Nobody` too.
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

/// The player's conversations with other players, and the messages from the server that have no sender or go to
/// everybody.
class SocialMessageDialogs : public MessageDialogs {
public:
    SocialMessageDialogs();

protected:
    int64_t GetUserId(const MessageBody& letter, int64_t from, int64_t to) const override;
};

}
