#pragma once

#include "base/Action.h"

namespace vantrel {

/// Call this before the player's session ends, so that the player's last actions aren't lost. Waits for the commands
/// that are still running. Also sends small actions that have no command of their own, such as reading a message. Calls
/// `whenOver` on the main thread when this is done, but after three seconds at the latest. If the server can't be
/// reached or has ended the session, calls `whenOver` at once.
void SendLastChanges(Action<> whenOver);

}
