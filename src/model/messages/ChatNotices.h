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
    /// Adds the notifications in the messages to `notices`. Some of them are about events in the player's alliance.
    /// Returns readable messages about these events, which the alliance's chat can show. Logs and skips notifications
    /// that can't be parsed.
    static List<Ref<ChatMessage>> Read(const List<Ref<ChatMessage>>& messages, List<Ref<ServerNotification>>& notices);
    /// Returns the text that the alliance's chat shows for the event, or null if the chat doesn't report it.
    static String BuildMessage(const AllianceNotification& notice);
};

}
