/*
 * Wraps a title and a message in a notification that can't change afterwards, and offers a command
 * that passes it to the game.
 */
#pragma once

#include "base/String.h"
#include "base/Void.h"
#include "model/messages/BaseNotification.h"
#include "net/WrapperCmd.h"

namespace vantrel {

class SimpleNotification : public BaseNotification {
public:
    SimpleNotification(String title, String message) : Title(std::move(title)), Message(std::move(message)) {}

    const String Title;
    const String Message;
};

/// Shows a text as a notification in the game. The server isn't involved.
class ShowSimpleNotificationCmd : public WrapperCmd<ShowSimpleNotificationCmd, Void, Void> {
public:
    ShowSimpleNotificationCmd(String title, String message)
        : WrapperCmd("PushNotificationCmd"),
          _notification(New<SimpleNotification>(std::move(title), std::move(message))) {}

    void Execute() override;

private:
    // Created once in the constructor and never replaced, so running the command again enqueues
    // the same object.
    const Ref<SimpleNotification> _notification;
};

}
