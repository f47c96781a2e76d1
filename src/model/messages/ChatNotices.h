#pragma once

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class AllianceNotification;
class ChatMessage;
class ServerNotification;

/// The server's notices, which it sends as messages of rooms that nobody sees.
class ChatNotices {
public:
    /// Adds the notices in the messages to a list and gives what the chat tells of them. One that can't be read is
    /// logged; the others count all the same.
    static List<Ref<ChatMessage>> Read(const List<Ref<ChatMessage>>& messages, List<Ref<ServerNotification>>& notices);
    /// Absent for what isn't told in the chat.
    static String BuildMessage(const AllianceNotification& notice);
};

}
