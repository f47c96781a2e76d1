#pragma once

#include <optional>

#include "base/DateTime.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class ChatSendMessageInput : public Object {
    VANTREL_OBJECT(ChatSendMessageInput)
    String RoomId;
    String Message;
};

class ChatSendMessageOutput : public Object {
    VANTREL_OBJECT(ChatSendMessageOutput)
    bool Status = false;  // true if the server has accepted the message
    std::optional<DateTime> BannedUntil;
    String BanReason;
};

/// Sends a chat message. The message appears in the room with the next automatic refresh.
class ChatSendMessageCmd : public GameCmd<ChatSendMessageCmd, ChatSendMessageInput, ChatSendMessageOutput> {
public:
    /// The maximum number of characters, without white space at both ends. The server refuses longer messages.
    static constexpr int32_t MaxMessageLength = 1024;

    ChatSendMessageCmd(const String& message, const String& roomId);

protected:
    void OnOk(const Ref<ChatSendMessageOutput>& output) override;

private:
    const String _roomId;
};

}
