#pragma once

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class AllianceNotification;
class ChatMessage;
class ServerNotification;

/// Reads server notifications. The server sends them as messages of hidden chat rooms.
class ChatNotices {
public:
    /// Adds the notifications in the messages to `notices`. Returns readable messages about the events of the alliance
    /// for its chat. A notification that can't be parsed is logged and skipped.
    static List<Ref<ChatMessage>> Read(const List<Ref<ChatMessage>>& messages, List<Ref<ServerNotification>>& notices);
    /// Returns the chat text for the notification, or null if the chat doesn't report it.
    static String BuildMessage(const AllianceNotification& notice);
};

}
