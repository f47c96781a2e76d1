#include "model/messages/MessageDialog.h"

#include <algorithm>

#include "base/text/Format.h"
#include "model/messages/Message.h"

namespace vantrel {

static DateTime TimeOf(const Ref<Message>& message) { return message->Body->Time; }

const List<Ref<Message>>& MessageDialog::Messages() { return Refresh(), _messages; }
int32_t MessageDialog::UnreadCount() { return Refresh(), _unreadCount; }
DateTime MessageDialog::LastUpdateTime() { return Refresh(), _lastUpdateTime; }

void MessageDialog::Add(const Ref<Message>& message) {
    _messages.Add(message);
    _isOutdated = true;
}

bool MessageDialog::Remove(const Message& message) {
    // Search from the end, because the removed message is usually one of the newest.
    const auto& messages = std::as_const(_messages);
    int32_t index = messages.Count() - 1;
    while (index >= 0 && messages[index].Get() != &message) --index;
    if (index >= 0) {
        _messages.RemoveAt(index);
        _isOutdated = true;
    }
    return _messages.Count() != 0;
}

int32_t MessageDialog::CompareTo(const Ref<MessageDialog>& other) {
    if (!other) return 1;
    const auto order = other->LastUpdateTime() <=> LastUpdateTime();
    if (order == 0) return 0;
    return order < 0 ? -1 : 1;
}

String MessageDialog::ToString() const {
    return Format("Target User = {0}, Count = {1}", UserId, _messages.Count());
}

/// Sorts the letters by time, and updates the number of unread letters and the time of the newest one. Does nothing if
/// no letter has changed since the last call.
void MessageDialog::Refresh() {
    if (!_isOutdated) return;
    _isOutdated = false;
    const auto messages = std::as_const(_messages).Span();
    if (!std::ranges::is_sorted(messages, {}, TimeOf))
        _messages.Sort([](const auto& a, const auto& b) { return TimeOf(a) < TimeOf(b); });
    _unreadCount = static_cast<int32_t>(
        std::ranges::count_if(messages, [](const auto& message) { return !message->Header->IsRead; }));
    _lastUpdateTime = messages.empty() ? DateTime() : TimeOf(messages.back());
}

}
