#pragma once

#include <chrono>
#include <thread>

#include "core/AppModel.h"
#include "services/game/GameCmdCoordinator.h"

namespace vantrel {

/// Ends a test's model once nothing is on its way any more that works with it.
inline void EndModel() {
    AppModel::Suspend();
    for (int quiet = 0; quiet < 10; ++quiet) {  // a last tick of the user thread may start more
        if (GameCmdCoordinator::GetRunningCommands().Count() > 0) quiet = 0;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    AppModel::Reset();
}

}
