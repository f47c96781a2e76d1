#pragma once

#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Waits until this thread can edit the player's state, and returns the guard for it. Use this to store the result of a
/// request, which must not be lost. Unlike the functions of `AppModel`, this one waits without a time limit. Throws
/// only if the player has signed out, or if this thread still locks the state of another player.
UserEditGuard WaitForUser();

}
