#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class IMessageTraits;
class Message;
class MessageBody;
class MessageDialog;

/// The player's letters, by the other player. Which application shows which of them is up to the service locator.
class MessageDialogs : public Object {
public:
    const Ref<IMessageTraits> Traits;

    List<Ref<MessageDialog>> Dialogs() const { return _dialogs.Values(); }
    Ref<MessageDialog> Get(int64_t userId) const { return _dialogs.GetValueOrDefault(userId); }
    /// The one that a message belongs to; absent for a report, and when there is none.
    Ref<MessageDialog> GetDialog(const Message& message) const { return Get(GetUserId(message)); }

    void TryAddDialog(const Ref<Message>& message);
    /// The conversation goes with its last message.
    void TryRemoveDialog(const Message& message);
    void Clear() { _dialogs.Clear(); }

protected:
    static constexpr int64_t Nobody = -1;

    explicit MessageDialogs(Ref<IMessageTraits> traits) : Traits(std::move(traits)) {}

    /// Of a letter: the other player, or `Nobody`, whom it may also name as sender or receiver.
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

/// Has also what the server writes without a sender or to everybody.
class SocialMessageDialogs : public MessageDialogs {
public:
    SocialMessageDialogs();

protected:
    int64_t GetUserId(const MessageBody& letter, int64_t from, int64_t to) const override;
};

}
