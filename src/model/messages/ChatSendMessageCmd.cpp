/*
 * Sends a message to a chat room and passes a refusal on to the `ChatManager`. The command keeps
 * the room id itself, because the output doesn't contain it and `OnOk` needs it to store the ban.
 */
#include "model/messages/ChatSendMessageCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatRefresh.h"

namespace vantrel {

VANTREL_TYPE(ChatSendMessageInput, Object,
    FIELD(RoomId, "r"),
    FIELD(Message, "m"))

VANTREL_TYPE(ChatSendMessageOutput, Object,
    FIELD(Status, "s"),
    FIELD(BannedUntil, "b"),
    FIELD(BanReason, "r"))

static Ref<ChatSendMessageInput> Input(const String& message, const String& roomId) {
    auto input = New<ChatSendMessageInput>();
    input->RoomId = roomId;
    input->Message = message;
    return input;
}

ChatSendMessageCmd::ChatSendMessageCmd(const String& message, const String& roomId)
    : GameCmd("ChatSendMessage", Input(message, roomId)), _roomId(roomId) {}

/// Remembers that the player is banned from this chat room, if the server has refused the message for this reason.
void ChatSendMessageCmd::OnOk(const Ref<ChatSendMessageOutput>& output) {
    // Without an output, or after an accepted message, the stored ban information stays as it is.
    if (!output || output->Status) return;
    // The constructor sets `AddedTime`, so the age of this information counts from the server's
    // answer.
    const auto ban = New<BanRoomInfo>();
    ban->BannedUntil = output->BannedUntil;
    ban->Reason = output->BanReason;
    AppModel::Chat().UpdateBanInfo(_roomId, ban);
}

}
