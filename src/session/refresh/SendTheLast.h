#pragma once

#include "base/Action.h"

namespace vantrel {

/// Before the player's session ends: sends what he has done last, which is on its way, waits for its turn, or would
/// travel with the next request. `whenOver` comes on the main thread, after three seconds at the latest; at once when
/// nobody would take it.
void SendTheLast(Action<> whenOver);

}
