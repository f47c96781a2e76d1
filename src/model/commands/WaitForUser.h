#pragma once

#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Waits until this thread can edit the player's state, and returns the guard for it. Use this to store the result of a
/// request, which must not be lost. Throws if the player has signed out. Can also throw if the thread has a read guard,
/// because it would wait for itself.
UserEditGuard WaitForUser();

}
