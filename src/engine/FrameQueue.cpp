#include "engine/FrameQueue.h"

#include <mutex>
#include <vector>

#include "engine/FrameStep.h"
#include "engine/nodes/Guard.h"

namespace vantrel {

namespace {

struct State {
    std::mutex mutex;
    std::vector<Action<>> waiting;
};
State& Root() {
    static auto& state = *new State();
    return state;
}

std::vector<Action<>> Take() {
    const std::lock_guard lock(Root().mutex);
    return std::exchange(Root().waiting, {});
}

void Run() {
    for (const auto& work : Take()) Guarded("FrameQueue", nullptr, work);
}

}

void FrameQueue::Add(Action<> work) {
    const std::lock_guard lock(Root().mutex);
    Root().waiting.push_back(std::move(work));
}

VANTREL_FRAME_STEP(PointerEvents, &Run, INT32_MIN)
VANTREL_FRAME_STEP(Reset, [] { Take(); })

}
