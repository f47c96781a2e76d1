#pragma once

#include "model/player/UserEditGuard.h"

namespace vantrel {

/// The edit guard for what an answer of the server demands, which can't be left undone: however long another thread
/// has the state, this waits. Throws when the player is gone. May be opened inside another guard of the same thread.
UserEditGuard WaitForUser();

}
