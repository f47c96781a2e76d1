#pragma once

#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Returns an edit guard for the player's state. Use this to process a response of the server, because this work must
/// not be skipped. Waits as long as necessary if another thread uses the state. Throws if the player has signed out.
/// The calling thread may already hold a guard.
UserEditGuard WaitForUser();

}
