/*
 * Writes the double-release message here, so the pool's header needs no console include.
 */
#include "extras/core/ObjectPool.h"

#include "core/EngineConsole.h"

namespace vantrel {

void ReportReleasedTwice() {
    EngineConsole::Write("Internal error. Trying to destroy object that is already released to pool.");
}

}
