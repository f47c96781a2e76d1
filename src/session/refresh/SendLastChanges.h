#pragma once

#include "base/Action.h"

namespace vantrel {

/// Call this before the player's session ends. Sends everything that the server doesn't know yet: commands that are
/// running or waiting, and data for the next request. Calls `whenOver` on the main thread after three seconds at the
/// latest. If the server can't be reached or has ended the session, calls it at once.
void SendLastChanges(Action<> whenOver);

}
