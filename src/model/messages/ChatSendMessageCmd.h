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
    bool Status = false;  // accepted
    std::optional<DateTime> BannedUntil;
    String BanReason;
};

/// The message itself comes back with the next automatic refresh.
class ChatSendMessageCmd : public GameCmd<ChatSendMessageCmd, ChatSendMessageInput, ChatSendMessageOutput> {
public:
    /// In characters, without white space at the ends. Longer ones are refused.
    static constexpr int32_t MaxMessageLength = 1024;

    ChatSendMessageCmd(const String& message, const String& roomId);

protected:
    void OnOk(const Ref<ChatSendMessageOutput>& output) override;

private:
    const String _roomId;
};

}
