#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Message;

/// The letters between the player and another one. Sorted and counted when somebody looks, so that thousands of them
/// can come, go or be read at once.
class MessageDialog : public Object {
public:
    explicit MessageDialog(int64_t userId) noexcept : UserId(userId) {}

    const int64_t UserId;

    /// The earliest first.
    const List<Ref<Message>>& Messages();
    int32_t UnreadCount();
    /// Of the newest message.
    DateTime LastUpdateTime();

    void Add(const Ref<Message>& message);
    /// False when that was the last one.
    bool Remove(const Message& message);
    /// After a message was read or replaced.
    void UpdateCounters() noexcept { _isOutdated = true; }

    /// Sorts the one with the newest message first.
    int32_t CompareTo(const Ref<MessageDialog>& other);
    String ToString() const override;

private:
    void Refresh();

    List<Ref<Message>> _messages = List<Ref<Message>>::New();
    int32_t _unreadCount = 0;
    DateTime _lastUpdateTime;
    bool _isOutdated = false;
};

}
