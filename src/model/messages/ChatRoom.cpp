#include "model/messages/ChatRoom.h"

#include "core/Locator.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoomValidator.h"

namespace vantrel {

ChatRoom::ChatRoom(const ChatRoom& other)
    : Object(other),
      RoomId(other.RoomId),
      MaxMessages(other.MaxMessages),
      IsRadioRoom(other.IsRadioRoom),
      IsVipRoom(other.IsVipRoom),
      Messages(other.Messages.Clone()),
      RoomData(other.RoomData) {}

void ChatRoom::AddMessages(const List<Ref<ChatMessage>>& messages) {
    if (!messages) return;
    Messages.AddRange(messages);
    const auto clearing = Messages.LastOrDefault([](const auto& message) { return message->ClearRoom; });
    // Messages with an `AdministrativeMessage` are about events in the game. They come from another room, so they can't
    // clear this one.
    if (clearing && !clearing->AdministrativeMessage)
        Messages.RemoveAll([&](const auto& message) { return message->Id <= clearing->Id; });
    if (const int32_t surplus = Messages.Count() - MaxMessages; surplus > 0) Messages.RemoveRange(0, surplus);
}

void ChatRoom::AddAdminMessages(const List<Ref<ChatMessage>>& messages, const Ref<const UserChatSettings>& settings,
                                bool markAsUnread) {
    const auto shownMessages = messages.Where([&](const auto& message) {
        const auto& event = message->AdministrativeMessage;
        return event && IsShow(event->Type, settings);
    });
    if (markAsUnread)
        for (const auto& message : shownMessages) message->SetRead(false);
    if (Messages.Count() == 0) {
        Messages.AddRange(shownMessages);  // in the order in which the server has sent them
        return;
    }
    // Insert each message after the last message that isn't newer. So messages of the same time keep their order.
    for (const auto& message : shownMessages) {
        int32_t index = Messages.Count();
        while (index > 0 && Messages[index - 1]->Time > message->Time) --index;
        Messages.Insert(index, message);
    }
}

bool ChatRoom::IsShow(AdministrativeChatMessageType type, const Ref<const UserChatSettings>& settings) const {
    return Service<IChatRoomValidator>()->IsAdminMessageVisible(*this, type, settings);
}

}
