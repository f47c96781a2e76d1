#pragma once

#include <chrono>
#include <thread>

#include "core/AppModel.h"
#include "services/game/GameCmdCoordinator.h"

namespace vantrel {

/// Ends the model when no command is running any more, because running commands still use it.
inline void EndModel() {
    AppModel::Suspend();
    for (int quiet = 0; quiet < 10; ++quiet) {  // the user thread may still start a command
        if (GameCmdCoordinator::GetRunningCommands().Count() > 0) quiet = 0;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    AppModel::Reset();
}

}
