#pragma once

#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Returns an edit guard for the player's state. Use this to process a response of the server, because this work must
/// not be skipped. Waits as long as necessary if another thread uses the state. Throws if the player has signed out.
/// The calling thread may already hold an edit guard. If it holds a read guard, the function can throw, because the
/// thread could wait for itself.
UserEditGuard WaitForUser();

}
