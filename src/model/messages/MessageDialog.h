#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Message;

/// The letters between the player and another player. Sorting and counting are delayed until somebody reads the result,
/// so that adding thousands of letters stays fast.
class MessageDialog : public Object {
public:
    explicit MessageDialog(int64_t userId) noexcept : UserId(userId) {}

    const int64_t UserId;

    /// Returns the letters, the oldest first.
    const List<Ref<Message>>& Messages();
    int32_t UnreadCount();
    /// Returns the time of the newest letter.
    DateTime LastUpdateTime();

    void Add(const Ref<Message>& message);
    /// Removes a letter from the conversation. Returns false if no letters are left. Then delete the conversation.
    bool Remove(const Message& message);
    /// Makes the conversation count its letters again at the next use. Call this after a letter was read or replaced.
    void UpdateCounters() noexcept { _isOutdated = true; }

    /// Compares two conversations for sorting: the one with the newest letter comes first.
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
