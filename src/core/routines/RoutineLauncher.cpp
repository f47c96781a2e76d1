#include "core/routines/RoutineLauncher.h"

#include <algorithm>
#include <vector>

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"

namespace vantrel {

static constinit Logger Log("RoutineLauncher");

namespace {

std::vector<Routine>& Running() {
    static auto& running = *new std::vector<Routine>();
    return running;
}

void StepInNextFrame(const Routine& routine);

/// Runs the next step of a routine, unless the routine is still waiting for its condition. This function is called
/// again in each frame, until the routine has finished, has thrown an exception or was stopped.
void Step(const Routine& routine) {
    if (std::ranges::find(Running(), routine) == Running().end()) return;  // the routine was stopped
    try {
        const auto condition = routine.Condition();
        const bool isWaiting = condition && condition->KeepWaiting();
        if (isWaiting || routine.Step()) return StepInNextFrame(routine);
    } catch (...) {
        Log.Error("Routine", ExceptionRef::Current());
    }
    RoutineLauncher::Stop(routine);
}

void StepInNextFrame(const Routine& routine) {
    MainThread::Enqueue("RoutineLauncher", [routine] { Step(routine); });
}

}

void RoutineLauncher::Start(const Routine& routine) {
    Running().push_back(routine);
    Step(routine);
}

void RoutineLauncher::Stop(const Routine& routine) {
    const auto held = routine;
    std::erase(Running(), held);
}

}
