#pragma once

#include <atomic>
#include <cstdint>

namespace vantrel {

/// Runs asynchronous steps one after the other. Each step calls Next() when it is finished, either directly or later
/// from any thread. Even many steps that finish at once can't overflow the stack, because a loop starts them instead of
/// nested calls.
class StepLoop {
public:
    /// Starts `step`, but not before the previous step has returned. All calls must pass the same function, which
    /// decides on its own what to do next, for example with a counter.
    template <class Step>
    void Next(Step step) {
        // If a step is still running, only note that another one must follow. The loop below starts it when the running
        // step has returned.
        if (_state.exchange(NextRequested, std::memory_order_acq_rel) != Idle) return;
        do {
            _state.store(Running, std::memory_order_release);
            step();
        } while (_state.exchange(Idle, std::memory_order_acq_rel) == NextRequested);
    }

private:
    enum State : uint8_t { Idle, Running, NextRequested };
    std::atomic<State> _state = Idle;
};

}
